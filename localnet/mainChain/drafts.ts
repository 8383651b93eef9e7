// What the node writes when a wallet asks it to make a transaction: inputs, outputs, change, and who pays the fee.
import { randomBytes } from "node:crypto";
import { type AddressKind, parseAddress } from "./addresses";
import { chooseCoins, type AccountUtxos, sum, type UtxoPolicy } from "./coinChoice";
import type { Coin, Ledger } from "./ledger";
import { ChainError } from "./chainError";
import { dolvOf, KELV, rootOf, SPONSOR_FEE, type Token } from "./tokens";
import type { Draft } from "./transaction";

type Output = Draft["outputs"][number];
type Recipient = { to: string; amount: bigint };

type Payment = {
  recipients: Recipient[];
  memo?: string;
  policy: UtxoPolicy;
  /** The exact outputs to spend. */
  named?: Coin[];
};

/** The most inputs that a transaction can have, and the most outputs. */
const MAX_UTXOS: Record<AddressKind | "token", number> = {
  fullPrivacy: 4,
  pseudonym: 100,
  pseudonymCT: 100,
  legacy: 100,
  token: 5,
};
const MIN_FEE = 50_000n;
/**
 * Recorded as the fee of a sponsored draft. The ledger takes it from `sponsorFunds` on acceptance,
 * not from the account, and drafting reserves nothing.
 */
const SPONSORED_FEE = 200_000n;
const SPONSORSHIP_MS = 10 * 60_000;

const newId = (bytes: number) => randomBytes(bytes).toString("hex");
const output = (to: string, asset: string, amount: bigint, role?: Output["role"]): Output => ({
  to,
  asset,
  amount: String(amount),
  ...(role && { role }),
});
const totalOf = (recipients: readonly Recipient[]) =>
  recipients.reduce((all, { amount }) => all + amount, 0n);

/**
 * Holds the unspent outputs, unconfirmed ones included, and is empty for an unknown owner.
 * `isSpendable` checks the chain's height when it's called, so an output can become spendable
 * after this returns.
 */
export function accountUtxos(ledger: Ledger, owner: string, asset: string): AccountUtxos {
  const coins = [...(ledger.read().holders.get(owner)?.coins.values() ?? [])];
  return {
    asset,
    coins: coins.filter((coin) => coin.asset === asset),
    isSpendable: ledger.isSpendable,
  };
}

/**
 * For KELV, the kind of the owner's address sets the limit, so `owner` must be a valid address of
 * this ledger's network. Other assets share one limit.
 */
export const maxInputs = (ledger: Ledger, owner: string, asset: string): number =>
  MAX_UTXOS[asset === KELV ? parseAddress(ledger.network, owner)!.kind : "token"];

function checkFee(fee: bigint) {
  if (fee < MIN_FEE) throw new ChainError("invalid", "The network fee is too low.");
}

export function draftPayment(
  ledger: Ledger,
  owner: string,
  { recipients, memo, fee, policy, named }: Payment & { fee: bigint },
): Draft {
  checkFee(fee);
  const most = maxInputs(ledger, owner, KELV);
  // The inputs equal payments, change and fee together: an input of 1,000,000 that pays 700,000
  // with a fee of 50,000 leaves 250,000 as change.
  const { inputs, change } = chooseCoins(accountUtxos(ledger, owner, KELV), {
    amount: totalOf(recipients),
    fee,
    policy,
    named,
    maxInputs: most,
    maxOutputs: most,
  });
  return {
    kind: "transfer",
    nonce: newId(16),
    from: owner,
    memo,
    fee: String(fee),
    inputs: inputs.map((coin) => coin.id),
    outputs: [
      ...recipients.map(({ to, amount }) => output(to, KELV, amount)),
      ...change.map((amount) => output(owner, KELV, amount, "change")),
    ],
  };
}

/** A draft of a token transaction whose fee is paid from the account's KELV. */
function withKelvFee(ledger: Ledger, owner: string, fee: bigint, rest: Partial<Draft>): Draft {
  checkFee(fee);
  const most = maxInputs(ledger, owner, KELV);
  const { inputs, change } = chooseCoins(accountUtxos(ledger, owner, KELV), {
    amount: 0n,
    fee,
    policy: { mode: "auto" },
    maxInputs: most,
    maxOutputs: most,
  });
  // `inputs` and `outputs` come after `...rest`, or the token's lists would replace the combined
  // ones. The token's entries stay in front, and the KELV for the fee follows.
  return {
    kind: "transfer",
    nonce: newId(16),
    from: owner,
    fee: String(fee),
    ...rest,
    inputs: [...(rest.inputs ?? []), ...inputs.map((coin) => coin.id)],
    outputs: [
      ...(rest.outputs ?? []),
      ...change.map((amount) => output(owner, KELV, amount, "change")),
    ],
  };
}

export function draftTokenTransfer(
  ledger: Ledger,
  owner: string,
  { identifier }: Token,
  order: Payment & { fee?: bigint; gasless?: boolean },
): Draft {
  const { recipients, memo, fee, gasless = false, policy, named } = order;
  // A payment to oneself under the consolidate policy. `every` is also true of an empty list of
  // recipients.
  const isMerge = policy.mode === "consolidate" && recipients.every(({ to }) => to === owner);
  // A merge is sponsored if no fee is given; any other transfer must ask for it with `gasless`.
  const isSponsored = gasless || (fee === undefined && isMerge);
  if (isSponsored && identifier !== dolvOf(ledger.network).identifier) {
    throw new ChainError("invalid", "NVT identifier is not allowed for gasless transfer");
  }
  if (isSponsored && BigInt(ledger.read().settings.sponsorFunds) < SPONSORED_FEE) {
    throw new ChainError("sponsorLacksKelv", "The sponsor lacks KELV for the network fee.");
  }
  // The sponsor is repaid in the token being sent, so the account must hold this on top of the
  // amount. Merges are exempt.
  const sponsorTakes = gasless && !isMerge ? BigInt(SPONSOR_FEE) : 0n;
  const { inputs, change } = chooseCoins(accountUtxos(ledger, owner, identifier), {
    amount: totalOf(recipients) + sponsorTakes,
    fee: 0n,
    policy,
    named,
    maxInputs: MAX_UTXOS.token,
    maxOutputs: MAX_UTXOS.token,
  });
  // A merge puts everything its inputs hold into one output, so neither `recipients` nor `change`
  // shows up in its outputs.
  const transfer = {
    memo,
    token: identifier,
    inputs: inputs.map((coin) => coin.id),
    outputs: isMerge
      ? [output(owner, identifier, sum(inputs))]
      : [
          ...recipients.map(({ to, amount }) => output(to, identifier, amount)),
          ...(sponsorTakes > 0n
            ? [output(ledger.serviceAddress("sponsor"), identifier, sponsorTakes, "fee")]
            : []),
          ...change.map((amount) => output(owner, identifier, amount, "change")),
        ],
  };
  // A missing fee becomes 0, which `checkFee` then rejects as too low.
  if (!isSponsored) return withKelvFee(ledger, owner, fee ?? 0n, transfer);
  return {
    kind: "transfer",
    nonce: newId(16),
    from: owner,
    fee: String(SPONSORED_FEE),
    ...transfer,
    sponsoredUntil: ledger.now() + SPONSORSHIP_MS,
  };
}

export function draftRegistration(
  ledger: Ledger,
  owner: string,
  order: { terms: Omit<Token, "identifier">; issuers: string[]; fee: bigint; memo?: string },
): Draft {
  const { terms, issuers, fee, memo } = order;
  const token = newId(32);
  // Whoever holds an output of the root asset can mint, so each issuer gets one.
  const outputs = issuers.map((issuer) => output(issuer, rootOf(token), 1n));
  return withKelvFee(ledger, owner, fee, { kind: "registration", token, terms, memo, outputs });
}

export function draftMint(
  ledger: Ledger,
  owner: string,
  { identifier, plannedTotalSupply }: Token,
  { recipients, fee }: { recipients: Recipient[]; fee: bigint },
): Draft {
  const { coins, isSpendable } = accountUtxos(ledger, owner, rootOf(identifier));
  if (coins.length === 0) throw new ChainError("final", "Only an issuer can mint this token.");
  const root = coins.find(isSpendable);
  // Each mint spends the root output and returns a new one, which has to be confirmed before the
  // next mint.
  if (!root) throw new ChainError("locked", "The last issue still waits for its blocks.");
  // The ledger's `supply` is minted minus burned and includes accepted mints that still wait for a
  // block. With 900 of a planned 1,000 in supply, minting 100 passes and 101 fails.
  const supply = (ledger.read().supply.get(identifier) ?? 0n) + totalOf(recipients);
  // `BigInt` throws on a fraction, hence `Math.floor`.
  if (supply > BigInt(Math.floor(plannedTotalSupply))) {
    throw new ChainError("final", "The planned total supply would be exceeded.");
  }
  // The root asset goes back to the minter as a new output, or this issuer couldn't mint again.
  return withKelvFee(ledger, owner, fee, {
    kind: "mint",
    token: identifier,
    inputs: [root.id],
    outputs: [
      ...recipients.map(({ to, amount }) => output(to, identifier, amount)),
      output(owner, root.asset, 1n, "change"),
    ],
  });
}

export function draftBurn(
  ledger: Ledger,
  owner: string,
  { identifier }: Token,
  { amount, fee }: { amount: bigint; fee: bigint },
): Draft {
  const { inputs, change } = chooseCoins(accountUtxos(ledger, owner, identifier), {
    amount,
    fee: 0n,
    policy: { mode: "auto" },
    maxInputs: MAX_UTXOS.token,
    maxOutputs: MAX_UTXOS.token,
  });
  // No output stands for the burned amount: it's what the token inputs hold beyond the change.
  // Burning 30 from an input of 100 returns 70, and the ledger lowers the supply by 30.
  return withKelvFee(ledger, owner, fee, {
    kind: "burn",
    token: identifier,
    inputs: inputs.map((coin) => coin.id),
    outputs: change.map((left) => output(owner, identifier, left, "change")),
  });
}
