// The relay that pays the gas for USDT and USDC transfers on Ethereum and BNB Smart Chain, and for the one approval
// that each sender needs first. Its fee is paid in the token.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { EvmChain } from "../evm/chain";
import type { GenesisToken } from "../evm/genesis";
import { TRANSFER_FORWARDER } from "../evm/networks";
import { type Network, networkSchema, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { costOfApprovals } from "../relays/approval";
import { allowanceOf, balanceOf, contractReaderOf } from "../relays/evmReads";
import { createJobRunner } from "../relays/jobs";
import { paymentsThrough } from "../relays/payments";
import {
  APPROVAL_GAS,
  evmAddressSchema,
  isFinal,
  isInProgress,
  newApprovalSchema,
  nextOf,
  STATUSES,
  type Submission,
  submissionSchema,
  type Transfer,
  TRANSFER_REQUEST,
} from "../relays/transfers";
import { type Call, type ServiceContext, Reply } from "../service";
import type { Order } from "../swap/orders";

const CHAINS = ["bsc", "ethereum"] as const;
const TOKENS = ["usdt", "usdc"] as const;

const changeSchema = z.strictObject({
  /** The fee per transfer, in millionths of the token. */
  fee: z.string().regex(/^\d+$/).optional(),
  /** Whether the relay pays for approvals. */
  sponsors: z.boolean().optional(),
  /** How long a transfer stays at each status, in ms. */
  pause: z.int().nonnegative().optional(),
});
const holdSchema = z.strictObject({ status: z.enum(STATUSES).optional() });
const endSchema = z.strictObject({
  status: z.enum(["FAILED", "EXPIRED", "APPROVAL_SIGNATURE_REQUIRED"]),
  code: z.string().optional(),
});
const paidSchema = z.strictObject({
  chain: z.enum(CHAINS).default("ethereum"),
  network: networkSchema,
});

type State = {
  /**
   * Stored by transfer ID. New ones are added at the end, which is what keeps `admitted` in order
   * from oldest to newest.
   */
  transfers: Record<string, Transfer>;
  /** The first response for each idempotency key. */
  answers: Record<string, { status: number; body: unknown }>;
  settings: { fee: string; sponsors: boolean; pause: number };
  /**
   * While this is set, it's passed to `nextOf` at every step of every job.
   */
  held?: Transfer["status"];
  /**
   * Given to the next accepted transfer as its `fate` and cleared in the same change, so it
   * affects one transfer.
   */
  next?: Transfer["fate"];
};
/**
 * What a request's chain and token names stand for on its network. The checks take this instead of
 * the names, so the names are resolved in one place, `targetOf`.
 */
type Target = { name: Transfer["chain"]; network: Network; chain: EvmChain; token: GenesisToken };

/**
 * Since it throws, the code after a call can rely on the check having passed. `submit` catches the
 * reply and stores it as the answer for the idempotency key.
 */
function reject(code: string, message: string, status = 422): never {
  throw new Reply(status, { code, message });
}
const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** The recipient gets the amount minus the fee. Whether that's enough is up to the swap relay. */
const isDepositOf = (
  order: Order,
  { to }: Submission["forward_request"],
  { name, network, token }: Target,
) =>
  order.status === "pending" &&
  order.network === network &&
  order.chain === name &&
  order.token === token.symbol.toLowerCase() &&
  isSame(order.deposit, to);

export function transferRelay(context: ServiceContext) {
  const { route, keep, evmChain, swapOrders, weather } = context;
  const state = keep<State>("transferRelay", () => ({
    transfers: {},
    answers: {},
    settings: { fee: "500000", sponsors: true, pause: 1000 },
  }));
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });
  // Merges the changes into the transfer as it is now. For an unknown ID it does nothing, so it
  // can't create an incomplete entry.
  const changeTransfer = (id: string, changes: Partial<Transfer>) => {
    const { transfers } = state.value;
    if (transfers[id])
      change({ transfers: { ...transfers, [id]: { ...transfers[id], ...changes } } });
  };

  const tokenOn = (chain: EvmChain, name: string) =>
    chain.genesis.tokens.find(({ symbol }) => symbol.toLowerCase() === name);
  // The recorded and the lowest price are found under this name, so both have to use the same one.
  const FEE_NAME = "the transfer relay's fee";
  // The weather's level is a fraction, so the fee is multiplied as a number. It has to be rounded
  // because `BigInt` throws on a number that isn't whole. At a level of 1.1, the default 500000
  // becomes 550000.
  const feeNow = () =>
    BigInt(Math.round(Number(state.value.settings.fee) * weather.level(FEE_NAME, 0.2)));
  /**
   * By default the current fee, or in weather, the lowest one that was quoted recently, so that the relay never charges
   * more than it told the sender.
   */
  const feeOf = ({ decimals }: GenesisToken, fee = weather.lowest(FEE_NAME, feeNow())) =>
    fee * 10n ** BigInt(decimals - 6);

  // Resolves the names or refuses with a 400, the chain first. The names have to match the lists
  // exactly, in lower case, while the token's symbol on the chain is lowercased for the
  // comparison. A listed token that this chain doesn't have gets the same refusal as an unknown
  // one.
  function targetOf(call: Call, chainName: string | null, tokenName: string | null): Target {
    const network = networkOf(call);
    const name = CHAINS.find((known) => known === chainName);
    if (!name) return reject("UNSUPPORTED_CHAIN", `There is no relay for "${chainName}".`, 400);
    const chain = evmChain(name, network);
    const method = TOKENS.find((known) => known === tokenName);
    const token = method && tokenOn(chain, method);
    if (!token) return reject("UNSUPPORTED_TOKEN", `There is no token "${tokenName}".`, 400);
    return { name, network, chain, token };
  }

  // Includes transfers that have ended, so callers have to check the status themselves. Addresses
  // are compared without regard to case, since clients may send them with or without a checksum.
  const transfersFrom = (sender: string, { name, network }: Target) =>
    Object.values(state.value.transfers).filter(
      (transfer) =>
        transfer.network === network &&
        transfer.chain === name &&
        isSame(transfer.body.forward_request.from, sender),
    );

  /** Why the relay won't pay for an approval, or "ELIGIBLE". */
  async function sponsorship(sender: string, target: Target) {
    const { chain, token } = target;
    const allowance = await allowanceOf(chain, token.address, sender, TRANSFER_FORWARDER);
    // An approval doesn't count if its transfer ended before the relay broadcast it.
    const isUsed = transfersFrom(sender, target).some(
      (transfer) =>
        isSame(transfer.body.forward_request.tokenAddress, token.address) &&
        (transfer.approvalHash ||
          (transfer.body.approval_transactions.length > 0 && isInProgress(transfer, chain))),
    );
    const refused = isUsed || !state.value.settings.sponsors;
    // An existing allowance is named first, even if the approval was used up as well. When the
    // relay's sponsoring is switched off, the reason is the same as for an approval that was
    // already used.
    const reason =
      allowance > 0n ? "ALLOWANCE_NOT_ZERO" : refused ? "SPONSORSHIP_ALREADY_USED" : "ELIGIBLE";
    return { allowance, reason };
  }

  async function checkApproval(signed: string, from: string, { chain, token }: Target) {
    // Only whether there is a cost matters here, not how much it is: `undefined` means that the
    // signed transaction isn't the expected approval of this token for the forwarder.
    const cost = await costOfApprovals(chain, [signed], {
      from,
      token: token.address,
      spender: TRANSFER_FORWARDER,
      gas: APPROVAL_GAS,
    });
    if (cost === undefined) {
      reject("APPROVAL_TRANSACTION_INVALID", "This is not the approval asked for.");
    }
  }

  // Ends without a result if the relay can take the transfer, and otherwise throws the first
  // problem found. It changes nothing, so a refused request leaves no trace in the transfers or
  // the order.
  async function check({ forward_request: request, ...body }: Submission, target: Target) {
    const { chain, token } = target;
    const { from } = request;
    // The fee is taken out of the token that's sent, so the payment method must be that same
    // token, and the signed request must name its address on this chain.
    if (body.gas_payment_method !== body.token || !isSame(request.tokenAddress, token.address)) {
      reject("UNSUPPORTED_ASSET", "The request is for another token.");
    }
    // The forwarder contract judges the request and its signature itself. An empty text means that
    // it has no objection.
    const problem = await contractReaderOf(chain)<string>(
      TRANSFER_FORWARDER,
      `function problem(${TRANSFER_REQUEST}, bytes signature) view returns (string)`,
      request,
      body.signature,
    );
    if (problem === "invalid signature") {
      reject("TRANSFER_SIGNATURE_INVALID", "The request is not signed by its sender.");
    }
    // The contract's check uses the time of the newest block, which may be long ago.
    if (chain.now() > request.deadline) reject("EXPIRED", "The deadline has passed.");
    if (problem) reject("TRANSFER_NOT_SUBMITTABLE", problem);
    // Once a transfer has succeeded on the chain, its nonce is used up, and the next one can follow, even if the relay
    // hasn't noticed yet.
    const isBlocking = (transfer: Transfer) =>
      isInProgress(transfer, chain) && transfer.body.forward_request.nonce === request.nonce;
    if (transfersFrom(from, target).some(isBlocking)) {
      reject("TRANSFER_NOT_SUBMITTABLE", "Another transfer of this sender is under way.");
    }
    const amount = BigInt(request.amount);
    // The amount includes the fee, so it has to be larger. With six decimals and a fee of 500000,
    // an amount of 500000 is refused, while 500001 leaves the recipient 1 unit. For a token with
    // 18 decimals, `feeOf` multiplies the same fee by 10^12.
    if (amount <= feeOf(token)) reject("TRANSFER_NOT_SUBMITTABLE", "The fee takes it all.");
    if ((await balanceOf(chain, token.address, from)) < amount) {
      reject("TRANSFER_NOT_SUBMITTABLE", "The balance is too low.");
    }
    // The reference is optional. If there is one, it must lead to a pending order that this
    // transfer would pay: same network, chain, token and deposit address.
    const order = body.reference && swapOrders.find(body.reference.id);
    if (body.reference && !(order && isDepositOf(order, request, target))) {
      reject("TRANSFER_NOT_SUBMITTABLE", "This is not the deposit of an open order.");
    }
    const { allowance, reason } = await sponsorship(from, target);
    const [approval] = body.approval_transactions;
    if (approval) {
      // An approval is accepted only while the allowance is zero, as "ELIGIBLE" implies. Without
      // an approval, the existing allowance has to cover the whole amount, fee included.
      if (reason !== "ELIGIBLE") reject(reason, "The relay doesn't pay for this approval.");
      await checkApproval(approval, from, target);
    } else if (allowance < amount) {
      reject("TRANSFER_NOT_SUBMITTABLE", "The allowance is too low.");
    }
  }

  const startJob = createJobRunner(
    context,
    () => state.value.settings.pause,
    async (id) => {
      // Read anew at each step, since requests can change the transfer between two steps.
      const transfer = state.value.transfers[id];
      if (!transfer) return false;
      if (isFinal(transfer.status)) {
        // The order can now be paid another way, or canceled.
        const { reference } = transfer.body;
        const order = reference && swapOrders.find(reference.id);
        // The order is released only if it still points to this transfer, so a newer transfer for
        // the same order keeps its link. After a confirmed transfer the link stays.
        if (order?.transfer === id && transfer.status !== "CONFIRMED") {
          swapOrders.change(order.id, { transfer: undefined });
        }
        return false;
      }
      const chain = evmChain(transfer.chain, transfer.network);
      const next = await nextOf(transfer, chain, state.value.held);
      // An empty result means that nothing has happened yet. The job goes on even if the new
      // status is final, since the next step is the one that releases the order.
      if (Object.keys(next).length > 0) changeTransfer(id, next);
      return true;
    },
  );
  // Jobs don't survive a restart, so each stored transfer gets one again. For those that have
  // ended, the first step just repeats the release and stops.
  Object.keys(state.value.transfers).forEach(startJob);

  const base = "/net/:network/gasless/transfer-gasless/api/v1";

  route(`GET ${base}/assets`, (call) => {
    // Records the fee that's being told to the client, so that `feeOf` can later find the lowest
    // recent one. All entries of this response use the same fee.
    const fee = weather.recordPrice(FEE_NAME, feeNow());
    const entryOf = (name: string, method: string) => {
      const { chain, token } = targetOf(call, name, method);
      const { chainId } = chain.genesis;
      return {
        chain: name,
        chain_id: chainId,
        symbol: token.symbol,
        address: token.address,
        decimals: token.decimals,
        gas_payment_methods: [method],
        gasless_fee_type: "flat",
        gasless_fee_value: String(feeOf(token, fee)),
        approval_spender: TRANSFER_FORWARDER,
        approval_gas_limit: APPROVAL_GAS,
        max_approval_transactions: 1,
        transfer_eip712: {
          name: "TransferForwarder",
          version: "1",
          chain_id: chainId,
          verifying_contract: TRANSFER_FORWARDER,
          primary_type: "ForwardRequest",
        },
      };
    };
    const entries = CHAINS.flatMap((name) => TOKENS.map((method) => entryOf(name, method)));
    return { supported_other_assets: entries };
  });

  route(`GET ${base}/eligibility`, async (call) => {
    const target = targetOf(call, call.query.get("chain"), call.query.get("token") ?? "usdt");
    const sender = evmAddressSchema.parse(call.query.get("from_address"));
    const { allowance, reason } = await sponsorship(sender, target);
    return {
      approval_sponsorship_available: reason === "ELIGIBLE",
      approval_sponsorship_reason: reason,
      allowance: String(allowance),
    };
  });

  async function admit(call: Call): Promise<Reply> {
    const body = submissionSchema.parse(call.body);
    const target = targetOf(call, body.chain, body.token);
    await check(body, target);
    const id = randomUUID();
    // Read after the checks, which await, because other changes may have been made meanwhile. From
    // here to the end nothing awaits, so the transfer, the cleared `next` and the order's link are
    // set together.
    const { transfers, next } = state.value;
    const transfer: Transfer = {
      id,
      chain: target.name,
      network: target.network,
      body,
      fee: String(feeOf(target.token)),
      status: body.approval_transactions.length > 0 ? "APPROVAL_RESERVED" : "RELAY_QUEUED",
      fate: next,
    };
    change({ transfers: { ...transfers, [id]: transfer }, next: undefined });
    // Links the order to the transfer before the job starts, since the job compares this ID when
    // it releases the order.
    if (body.reference) swapOrders.change(body.reference.id, { transfer: id });
    startJob(id);
    return new Reply(200, { transfer_id: id });
  }

  // One after another, so that two requests with the same key can't both be treated as new.
  const submit = oneByOne(async (call: Call): Promise<Reply> => {
    // Keys are separate for each network. Without the header, the text ends right after the colon,
    // as in "main:", and the next line refuses it.
    const key = `${networkOf(call)}:${call.headers["idempotency-key"] ?? ""}`;
    if (key.endsWith(":")) return new Reply(400, { error: "The Idempotency-Key is missing." });
    const first = state.value.answers[key];
    if (first) return new Reply(first.status, first.body);
    // A refusal becomes the stored answer too, so repeating the key repeats the refusal. Other
    // errors, such as a body that doesn't fit the schema, are thrown on and not stored, and the
    // client can use the key again.
    const { status, body } = await admit(call).catch((error: unknown) => {
      if (error instanceof Reply) return error;
      throw error;
    });
    change({ answers: { ...state.value.answers, [key]: { status, body } } });
    return new Reply(status, body);
  });
  route(`POST ${base}/transfers`, submit);

  const transferOf = (call: Call): Transfer => {
    // An unknown ID gives `undefined`, whose network matches neither, so it gets the same 404 as a
    // transfer of the other network.
    const found = state.value.transfers[decodeURIComponent(call.params.id ?? "")];
    if (found?.network !== networkOf(call)) throw new Reply(404, { code: "TRANSFER_NOT_FOUND" });
    return found;
  };
  const statusJson = ({ id, status, error_code, approvalHash, relayHash }: Transfer) => ({
    transfer_id: id,
    status,
    ...(error_code && { error_code }),
    ...(relayHash && { relay_tx_hash: relayHash }),
    transactions: [
      ...(approvalHash ? [{ type: "APPROVAL", tx_hash: approvalHash }] : []),
      ...(relayHash ? [{ type: "RELAY", tx_hash: relayHash }] : []),
    ],
  });
  route(`GET ${base}/transfers/:id`, (call) => statusJson(transferOf(call)));

  route(`POST ${base}/transfers/:id/approval-signature`, async (call) => {
    const { id, status, body } = transferOf(call);
    const { signature, approval_transactions: approvals } = newApprovalSchema.parse(call.body);
    // The new approval belongs to the transfer that was already signed, so the client has to
    // repeat that transfer's signature to show which request it means.
    if (status !== "APPROVAL_SIGNATURE_REQUIRED" || signature !== body.signature) {
      reject("TRANSFER_NOT_SUBMITTABLE", "No approval is awaited for this request.", 409);
    }
    const target = targetOf(call, body.chain, body.token);
    const [approval] = approvals;
    if (approval) await checkApproval(approval, body.forward_request.from, target);
    // The transfer goes back to an earlier status with the new approval in place of the old one.
    // What was noted about the old approval is cleared, so that it isn't taken for the new one.
    // With an empty list, the transfer goes straight to the queue for relaying.
    changeTransfer(id, {
      status: approval ? "APPROVAL_RESERVED" : "RELAY_QUEUED",
      body: { ...body, approval_transactions: approvals },
      isFunded: false,
      approvalHash: undefined,
    });
    return statusJson(transferOf(call));
  });

  return {
    // Settings that are left out keep their values. Transfers that were already accepted keep the
    // fee stored with them.
    change: (input: z.input<typeof changeSchema>) =>
      change({ settings: { ...state.value.settings, ...changeSchema.parse(input) } }),
    /** Holds transfers at this status. Without one, they continue. */
    hold: (input: z.input<typeof holdSchema> = {}) =>
      change({ held: holdSchema.parse(input).status }),
    /** The next transfer ends with this status, or requests a new approval signature, before anything is paid. */
    endNext: (input: z.input<typeof endSchema>) => change({ next: endSchema.parse(input) }),
    /** Every transfer that the relay accepted, oldest first. */
    admitted: () => Object.values(state.value.transfers),
    /** The payments made through the forwarder, read from the chain. */
    paid(input: z.input<typeof paidSchema> = {}) {
      const { chain, network } = paidSchema.parse(input);
      return paymentsThrough(evmChain(chain, network), TRANSFER_FORWARDER);
    },
  };
}
