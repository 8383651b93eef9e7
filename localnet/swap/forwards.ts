// Deposits that the user signs and the relay sends to the chain, for a fee in the token.
import type { ServiceContext } from "../service";
import { evmForwards } from "./evmForwards";
import { type ForwardChain, type ForwardOrder, type Submission, totalOf } from "./forwardChains";
import { type Forward, isSameWallet, type Order } from "./orders";
import { tronForwards } from "./tronForwards";

const forwardChainOf = (
  context: ServiceContext,
  { network, chain, token }: Pick<Order, "network" | "chain" | "token">,
): ForwardChain =>
  chain === "tron"
    ? tronForwards(context, network)
    : evmForwards(context, { network, chain, token });

const IN_PROGRESS = ["submitting", "submitted", "verifying_transaction", "confirmed"];
export const isInProgress = ({ forward }: Order) =>
  forward !== undefined && IN_PROGRESS.includes(forward.status);
export const hasForward = (order: Order): order is ForwardOrder => order.forward !== undefined;

/** The relay's fee for sending a deposit to the chain, in base units. */
export const forwardFee = (
  context: ServiceContext,
  pair: Pick<Order, "network" | "chain" | "token">,
  relayFee: string,
) => forwardChainOf(context, pair).feeOf(relayFee);

/** Creates the request that moves a new order's deposit. */
export async function newForward(
  context: ServiceContext,
  order: Omit<Order, "forward">,
  relayFee: string,
): Promise<Forward> {
  const chain = forwardChainOf(context, order);
  const [fee, nonce] = await Promise.all([chain.feeOf(relayFee), chain.newNonce(order.wallet)]);
  const secondsLeft = Math.floor((order.expiresAt - Date.now()) / 1000);
  return { status: "awaiting_signature", fee, nonce, deadline: chain.now() + secondsLeft };
}

/**
 * Creates the order's request again, with a new nonce. If a test only pretends that the current nonce was used, this
 * uses it up.
 */
export async function replaceForward(
  context: ServiceContext,
  order: ForwardOrder,
  isPretended: boolean,
): Promise<Forward> {
  const chain = forwardChainOf(context, order);
  if (isPretended) await chain.skipNonce(order.wallet);
  const { fee, deadline } = order.forward;
  const nonce = await chain.newNonce(order.wallet);
  return { status: "awaiting_signature", fee, nonce, deadline };
}

export const submittedForward = (
  { fee, nonce, deadline }: Forward,
  { signature, ...posted }: Submission,
): Forward => ({
  status: "submitting",
  fee,
  nonce,
  deadline,
  signature,
  approvals: "approval_transactions" in posted ? posted.approval_transactions : undefined,
  permit: "permit_signature" in posted ? posted.permit_signature : undefined,
  tronApproval: "tron_approval" in posted ? posted.tron_approval : undefined,
});

/** The relay's record of the request, with the current allowance. */
export async function detailJson(context: ServiceContext, order: ForwardOrder) {
  const { forward, amountIn, wishes } = order;
  const chain = forwardChainOf(context, order);
  const allowance = await chain.allowanceOf(order.wallet);
  const total = String(totalOf(order));
  return {
    status: forward.status,
    fee: forward.fee,
    net_amount: amountIn,
    total_amount: total,
    required_allowance: total,
    ...(await chain.detail(order, allowance)),
    tx_hash: forward.hash,
    error_code: forward.errorCode,
    ...wishes.gasless,
  };
}

/** The error code if the relay rejects the submission. */
export async function submissionProblem(
  context: ServiceContext,
  order: ForwardOrder,
  posted: Submission,
): Promise<string | undefined> {
  const { forward, wallet } = order;
  if (forward.status === "submitting") return "GASLESS_SUBMITTING";
  if (isInProgress(order) || forward.hash) return "GASLESS_TRANSACTION_VERIFYING";
  if (order.status !== "pending") return "ORDER_NOT_PENDING";
  const isRecovery = forward.status === "approval_signature_required";
  if (isRecovery && posted.signature !== forward.signature) return "GASLESS_SIGNATURE_INVALID";

  const chain = forwardChainOf(context, order);
  const problem = await chain.problem(order, posted.signature);
  if (problem === "invalid signature") return "GASLESS_SIGNATURE_INVALID";
  // The contract only knows the newest block's time, which may still be before the deadline.
  if (chain.now() > forward.deadline) return "GASLESS_SIGNATURE_EXPIRED";
  if (problem) return "GASLESS_NONCE_STALE";
  const isReserved = context.swapOrders
    .all()
    .some(
      (other) =>
        other.id !== order.id &&
        other.network === order.network &&
        other.chain === order.chain &&
        isSameWallet(other.wallet, wallet) &&
        isInProgress(other) &&
        other.forward?.status !== "confirmed" &&
        (other.forward?.hash !== undefined || (other.forward?.deadline ?? 0) >= chain.now()),
    );
  if (isReserved) return "GASLESS_NONCE_RESERVED";
  if ((await chain.balanceOf(wallet)) < totalOf(order)) return "GASLESS_BALANCE_INSUFFICIENT";
  if ((await chain.allowanceOf(wallet)) >= totalOf(order)) return undefined;
  return chain.approvalProblem(order, posted);
}

/** The next changes to a submitted request. Empty while the chain has no result yet. */
export async function nextForward(
  context: ServiceContext,
  order: ForwardOrder,
): Promise<Partial<Forward>> {
  const { forward, wallet, wishes } = order;
  const chain = forwardChainOf(context, order);
  const { status, hash } = forward;
  if (status === "submitting") {
    if (chain.now() > forward.deadline) {
      return { status: "failed", errorCode: "GASLESS_SIGNATURE_EXPIRED" };
    }
    if (wishes.newApproval) return { status: "approval_signature_required" };
    if ((await chain.allowanceOf(wallet)) < totalOf(order)) return chain.approve(order);
    return { status: "submitted", hash: await chain.forward(order) };
  }
  if (!hash || (status !== "submitted" && status !== "verifying_transaction")) return {};
  const isGood = await chain.resultOf(hash);
  if (isGood === undefined) return {};
  if (status === "submitted") return { status: "verifying_transaction" };
  return isGood ? { status: "confirmed" } : { status: "failed", errorCode: "RELAYER_REJECTED" };
}
