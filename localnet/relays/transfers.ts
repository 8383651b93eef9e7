// The transfer relay's transfers, and how they progress.
import { z } from "zod";
import type { EvmChain } from "../evm/chain";
import { contractCall } from "../evm/contractCall";
import { TRANSFER_FORWARDER } from "../evm/networks";
import type { Network } from "../mainOrTest";
import { advanceApprovals } from "./approval";
import { allowanceOf, resultOf } from "./evmReads";

/**
 * Wallets have to sign their approvals with this gas limit, as it's part of what
 * `advanceApprovals` expects.
 */
export const APPROVAL_GAS = 60_000;
/** The request parameter of the forwarder's functions. */
export const TRANSFER_REQUEST =
  "(address from, address to, address tokenAddress, uint256 amount, uint256 nonce, uint256 deadline) request";

export const STATUSES = [
  "APPROVAL_RESERVED",
  "APPROVAL_SIGNATURE_REQUIRED",
  "APPROVAL_PENDING",
  "RELAY_QUEUED",
  "RELAY_PENDING",
  "RELAY_CONFIRMING",
  "CONFIRMED",
  "FAILED",
  "EXPIRED",
] as const;
type Status = (typeof STATUSES)[number];
/**
 * APPROVAL_SIGNATURE_REQUIRED isn't final: the sender can still supply a new approval.
 */
export const isFinal = (status: Status) => ["CONFIRMED", "FAILED", "EXPIRED"].includes(status);

/**
 * Whole bytes only, so an odd number of digits fails, while a bare `0x` passes.
 */
const hex = z.string().regex(/^0x([0-9a-fA-F]{2})*$/);
export const evmAddressSchema = z.string().regex(/^0x[0-9a-fA-F]{40}$/);
/**
 * Holds one approval or none. The limit counts characters, so with the prefix it allows 8,191
 * bytes.
 */
const approvalsSchema = z.array(hex.max(16_384)).max(1);
/**
 * Unknown keys are rejected, not dropped. Amounts are strings because JSON numbers lose precision;
 * 78 digits is the length of the largest uint256.
 */
export const submissionSchema = z.strictObject({
  chain: z.string(),
  token: z.string(),
  gas_payment_method: z.string(),
  forward_request: z.strictObject({
    from: evmAddressSchema,
    to: evmAddressSchema,
    tokenAddress: evmAddressSchema,
    amount: z.string().regex(/^\d{1,78}$/),
    nonce: z.int().nonnegative(),
    deadline: z.int().positive(),
  }),
  signature: hex,
  approval_transactions: approvalsSchema,
  reference: z
    .strictObject({ type: z.literal("swap_order"), id: z.string().trim().min(1) })
    .optional(),
});
export const newApprovalSchema = z.strictObject({
  signature: hex,
  approval_transactions: approvalsSchema,
});
export type Submission = z.output<typeof submissionSchema>;

export type Transfer = {
  id: string;
  chain: "ethereum" | "bsc";
  network: Network;
  body: Submission;
  /** In base units. Set when the relay accepts the transfer. */
  fee: string;
  status: Status;
  error_code?: string;
  /** The status that a test has chosen for it. */
  fate?: { status: Status; code?: string };
  /** The relay has sent the sender the coins for the approval's gas. */
  isFunded?: boolean;
  approvalHash?: string;
  /**
   * Once this is set, the transfer can no longer expire or be given a test's chosen status, since
   * the payment may already be happening.
   */
  relayHash?: string;
};

/**
 * Resolves to just the fields that change. An empty object means the same step is to be tried
 * again.
 */
type Step = (transfer: Transfer, chain: EvmChain) => Promise<Partial<Transfer>>;

/** The next step at each status. Nothing changes while the chain has no result yet. */
const STEPS: Partial<Record<Status, Step>> = {
  async APPROVAL_RESERVED({ body, isFunded }, chain) {
    const { from, amount, tokenAddress } = body.forward_request;
    const token = tokenAddress.toLowerCase();
    // `amount` includes the fee, so this covers all that the forwarder takes. With enough
    // allowance, any approval that was sent along is left unused.
    if ((await allowanceOf(chain, token, from, TRANSFER_FORWARDER)) >= BigInt(amount)) {
      return { status: "RELAY_QUEUED" };
    }
    const expected = { from, token, spender: TRANSFER_FORWARDER, gas: APPROVAL_GAS };
    const changes = await advanceApprovals(chain, body.approval_transactions, expected, isFunded);
    if (changes === "rejected") return { status: "APPROVAL_SIGNATURE_REQUIRED" };
    if (!changes) return {};
    // Without a hash, the approval hasn't been sent yet: the changes are kept and this status runs
    // again.
    return "approvalHash" in changes ? { status: "APPROVAL_PENDING", ...changes } : changes;
  },
  async APPROVAL_PENDING({ approvalHash }, chain) {
    const isGood = await resultOf(chain, approvalHash);
    if (isGood === undefined) return {};
    // A reverted approval costs the sender no tokens, so the transfer asks for a new one instead
    // of failing.
    return { status: isGood ? "RELAY_QUEUED" : "APPROVAL_SIGNATURE_REQUIRED" };
  },
  async RELAY_QUEUED({ body, fee }, chain) {
    const { data } = await contractCall(
      `function forward(${TRANSFER_REQUEST}, uint256 fee, bytes signature)`,
      [body.forward_request, BigInt(fee), body.signature],
    );
    // The faucet sends the transaction and pays its gas, so the sender needs no coins for it.
    const relayHash = await chain.sendFromFaucet({ to: TRANSFER_FORWARDER, data });
    return { status: "RELAY_PENDING", relayHash };
  },
  // Waits for a receipt of either kind. Whether the payment succeeded is decided in the next step.
  async RELAY_PENDING({ relayHash }, chain) {
    return (await resultOf(chain, relayHash)) === undefined ? {} : { status: "RELAY_CONFIRMING" };
  },
  async RELAY_CONFIRMING({ relayHash }, chain) {
    return (await resultOf(chain, relayHash))
      ? { status: "CONFIRMED" }
      : { status: "FAILED", error_code: "FAILED" };
  },
};

/** The deadline has passed, and the relay hasn't sent the request to the chain. */
const isExpired = ({ relayHash, body }: Transfer, chain: EvmChain) =>
  !relayHash && chain.now() > body.forward_request.deadline;

/**
 * A transfer past its deadline doesn't count, even if its status hasn't been changed to EXPIRED
 * yet.
 */
export const isInProgress = (transfer: Transfer, chain: EvmChain) =>
  !isFinal(transfer.status) && !isExpired(transfer, chain);

/**
 * Finds the changes for one step without applying them. The order of the checks matters: expiry
 * comes before a hold, so a held transfer still expires, and a hold comes before a chosen fate.
 */
export async function nextOf(
  transfer: Transfer,
  chain: EvmChain,
  held?: Status,
): Promise<Partial<Transfer>> {
  const { status, fate, relayHash } = transfer;
  if (isExpired(transfer, chain)) return { status: "EXPIRED" };
  if (status === held) return {};
  // The fate is cleared as it's applied. Otherwise a transfer sent back for a new approval
  // signature would return to that status at each step.
  if (!relayHash && fate) return { status: fate.status, error_code: fate.code, fate: undefined };
  // Statuses without a step, such as APPROVAL_SIGNATURE_REQUIRED, change nothing.
  return (await STEPS[status]?.(transfer, chain)) ?? {};
}
