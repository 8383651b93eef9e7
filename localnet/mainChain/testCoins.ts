// Coins that the local network creates: those of new accounts, and the past transactions that tests add to an address.
import { addressFor, ownerOf, parseAddress } from "./addresses";
import type { NetworkName } from "./networks";
import { dolvOf, KELV } from "./tokens";
import { type Draft, txidOf } from "./transaction";

/** A transaction to be added to a past block. */
export type PastTransaction = { draft: Draft; txid: string; timestamp: number; height: number };

export type Seed = {
  to: string;
  asset: string;
  /** The amount of each output, in sub-units. */
  amount: string;
  outputs: number;
  /** How many transactions the outputs are spread over, an hour apart. */
  transactions: number;
  /** Whether each output was sent away again, which leaves many history rows but no balance. */
  passedOn: boolean;
};

const WELCOME = {
  KELV: [400, 250, 150, 100, 60, 40].map((kelv) => kelv * 10_000_000),
  DOLV: [20_000, 15_000, 10_000, 5_000],
};
const HOUR = 3_600_000;

/** The address of a counterparty that the local network plays, such as an exchange, a shop, or a bridge. */
export const serviceAddress = (network: NetworkName, service: string): string =>
  ownerOf(network, addressFor("pseudonymCT", `service:${service}`));

const transfer = (
  from: string,
  to: string,
  asset: string,
  amounts: readonly (string | number)[],
  inputs: string[] = [],
): Draft => ({
  kind: "transfer",
  nonce: "",
  from,
  inputs,
  outputs: amounts.map((amount) => ({ to, asset, amount: String(amount) })),
  fee: "0",
  ...(asset !== KELV && { token: asset }),
});

export function welcomeCoins(
  network: NetworkName,
  owner: string,
  when: { timestamp: number; height: number },
): PastTransaction[] {
  const faucet = serviceAddress(network, "faucet");
  const dolv = dolvOf(network).identifier;
  const holdsTokens = parseAddress(network, owner)?.kind === "pseudonymCT";
  return [
    transfer(faucet, owner, KELV, WELCOME.KELV),
    ...(holdsTokens ? [transfer(faucet, owner, dolv, WELCOME.DOLV)] : []),
  ].map((draft) => ({ draft, txid: txidOf(`welcome:${JSON.stringify(draft)}`), ...when }));
}

export function* seededPast(
  network: NetworkName,
  { to, asset, amount, outputs, transactions, passedOn }: Seed,
  now: { timestamp: number; height: number; blockSeconds: number },
): Generator<PastTransaction> {
  const faucet = serviceAddress(network, "faucet");
  const blocksAnHour = Math.ceil(HOUR / 1000 / now.blockSeconds);
  const dealtUntil = (index: number) => Math.floor((index * outputs) / transactions);
  for (let index = 0; index < transactions; index += 1) {
    const hoursAgo = transactions - index;
    const timestamp = now.timestamp - hoursAgo * HOUR;
    const height = Math.max(1, now.height - hoursAgo * blocksAnHour);
    const txid = txidOf(`seed:${now.timestamp}:${to}:${asset}:${index}`);
    const amounts = Array<string>(dealtUntil(index + 1) - dealtUntil(index)).fill(amount);
    yield { draft: transfer(faucet, to, asset, amounts), txid, timestamp, height };
    if (!passedOn) continue;
    const inputs = amounts.map((_, index) => `${txid}:${index}`);
    const draft = transfer(to, faucet, asset, amounts, inputs);
    yield { draft, txid: txidOf(txid), timestamp: timestamp + HOUR / 2, height: height + 1 };
  }
}
