// How an order progresses: from the deposit on its chain to the payout, or to the refund.
import type { ServiceContext } from "../service";
import { hasForward, isInProgress, nextForward } from "./forwards";
import {
  isOver,
  type Order,
  REQUIRED_CONFIRMS,
  stablecoin,
  type Status,
  userToken,
} from "./orders";
import { type Deposit, hotWalletOf } from "./hotWallets";

/** How long late deposits for an expired or canceled order are refunded. */
const WATCHED_MS = 86_400_000;

/**
 * Tells when an order needs no more attention. Expired and canceled orders stay open for 24 hours
 * after their last change, because a deposit may still arrive and must go back.
 */
export const isClosed = ({ status, updatedAt }: Order) =>
  status === "completed" ||
  status === "refunded" ||
  ((status === "expired" || status === "cancelled") && Date.now() - updatedAt > WATCHED_MS);

/**
 * While an order has one of these statuses, no part of the payout has been sent, so a refund can
 * still replace it.
 */
const BEFORE_PAYOUT: readonly Status[] = ["mempool_seen", "deposit_detected", "confirming"];

/**
 * A buy is paid in with the stablecoin and paid out on the main chain. A sell goes the other way,
 * which is why payoutWallet mirrors this choice.
 */
const depositWallet = (context: ServiceContext, order: Order) =>
  hotWalletOf(context, order.direction === "buy_nvt" ? stablecoin(order) : userToken(order));
const payoutWallet = (context: ServiceContext, order: Order) =>
  hotWalletOf(context, order.direction === "buy_nvt" ? userToken(order) : stablecoin(order));

/** Everything that reached the order's address, according to the chain. */
export const depositsOf = (context: ServiceContext, order: Order): Promise<Deposit[]> =>
  depositWallet(context, order).depositsTo(order.deposit);

/**
 * With "notice" the order stays blind until the user reports the deposit, with a number until that
 * time. Without the wish it is never blind.
 */
const isBlind = ({ wishes: { blindUntil }, isTold }: Order) =>
  blindUntil === "notice" ? !isTold : blindUntil !== undefined && Date.now() < blindUntil;

/** Reads a chain's deposits again only if something has happened there. */
export function createDepositFinder(context: ServiceContext) {
  // By order ID, the revision at which the address was last found empty.
  const revisions = new Map<string, string>();
  return async (order: Order): Promise<Deposit | undefined> => {
    if (isBlind(order)) return undefined;
    // Taken before the deposits are read. If one arrives during the read, the revision has moved
    // on and the next call looks again. Taken afterwards, it could hide that deposit.
    const revision = depositWallet(context, order).revision(order.deposit);
    if (revisions.get(order.id) === revision) return undefined;
    const [deposit] = await depositsOf(context, order);
    // Only an empty result is remembered, so a deposit that was found is returned again if the
    // caller didn't get to store it.
    if (!deposit) revisions.set(order.id, revision);
    return deposit;
  };
}

/**
 * Splits the payout without losing units to rounding: the first part takes the remainder. 2950 in
 * 3 parts gives 983 each, and the first becomes 2950 - 2 * 983 = 984.
 */
function partsOf({ amountOut, wishes: { payments = 1 } }: Order): NonNullable<Order["payments"]> {
  const count = BigInt(payments);
  const part = BigInt(amountOut) / count;
  const first = BigInt(amountOut) - part * (count - 1n);
  return Array.from({ length: payments }, (_, index) => ({
    amount: String(index === 0 ? first : part),
  }));
}

/** Pays the next part. Orders that are paid out together wait for each other and share one transaction. */
async function payOut(context: ServiceContext, order: Order): Promise<void> {
  const { swapOrders } = context;
  const wallet = payoutWallet(context, order);
  const group = order.wishes.together?.map((id) => swapOrders.find(id)!) ?? [order];
  if (group.length > 1) {
    // Orders that arrive early return unchanged and stay at "sending". The payment is made once
    // the whole group has that status.
    if (group.some(({ status }) => status !== "sending")) return;
    const hash = await wallet.pay(
      order.recipient,
      group.map(({ amountOut }) => BigInt(amountOut)),
    );
    // One call finishes the whole group. Each order records its own amount next to the shared
    // hash.
    for (const { id, amountOut: amount } of group) {
      swapOrders.change(id, { status: "completed", payments: [{ amount, hash }] });
    }
    return;
  }
  // The parts are missing if the order names a group that holds only itself, so they are worked
  // out here.
  const { payments = partsOf(order) } = order;
  // One part is paid per call. The order stays at "sending" until the last part has its hash, and
  // the next call continues from there.
  const next = payments.findIndex(({ hash }) => !hash);
  const hash = await wallet.pay(order.recipient, [BigInt(payments[next]!.amount)]);
  const paid = payments.map((part, index) => (index === next ? { ...part, hash } : part));
  const status = next === payments.length - 1 ? "completed" : "sending";
  swapOrders.change(order.id, { payments: paid, status });
}

/** Takes the order one step further. */
export async function advanceOrder(
  context: ServiceContext,
  { id }: Pick<Order, "id">,
  findDeposit: ReturnType<typeof createDepositFinder>,
): Promise<void> {
  const { swapOrders } = context;
  const change = (changes: Partial<Order>) => swapOrders.change(id, changes);

  // The signed request moves on independently of the order's status. Even when it is confirmed,
  // the deposit still has to be found on the chain below.
  const signed = swapOrders.find(id);
  if (signed && hasForward(signed) && isInProgress(signed)) {
    const next = await nextForward(context, signed);
    // Read again because the order may have changed while the chain was asked. The new fields are
    // merged into the current request, not the older one.
    const { forward, wishes } = swapOrders.find(id) ?? {};
    if (forward && Object.keys(next).length > 0) {
      // Clears the wish once it has taken effect. Otherwise nextForward would demand a new
      // approval after every submission.
      const needsApproval = next.status === "approval_signature_required";
      change({
        forward: { ...forward, ...next },
        wishes: { ...wishes, newApproval: needsApproval ? false : wishes?.newApproval },
      });
    }
  }

  // Read again to include the change above. An order held at its status stops here, though its
  // signed request has still advanced.
  const order = swapOrders.find(id);
  if (!order || order.status === order.wishes.heldAt) return;
  const { status, source, confirms = 0 } = order;
  if (!source) {
    const deposit = await findDeposit(order);
    if (deposit) {
      // 9000000 sent for an order of 10000000 is short and goes back. An amount that is equal or
      // larger is enough.
      const isShort = BigInt(deposit.amount) < BigInt(order.amountIn);
      // The order may have been canceled in the meantime.
      const isLate = isOver(swapOrders.find(id) ?? order);
      const goesBack = isShort || isLate || order.wishes.refund === true;
      change({ source: deposit, status: goesBack ? "refund_pending" : "mempool_seen" });
    } else if (status === "pending" && Date.now() >= order.expiresAt && !isInProgress(order)) {
      // An order whose signed request is in progress doesn't expire, since the relay may still be
      // moving its deposit.
      change({ status: "expired" });
    }
  } else if (order.wishes.refund && BEFORE_PAYOUT.includes(status)) {
    change({ status: "refund_pending" });
  } else if (status === "mempool_seen") {
    change({ status: "deposit_detected", confirms: 1 });
  } else if (status === "deposit_detected") {
    // One confirmation per call: the count goes from 1 to 2 to 3, and the call after that moves on
    // to "confirming".
    if (confirms < REQUIRED_CONFIRMS) change({ confirms: confirms + 1 });
    else change({ status: "confirming" });
  } else if (status === "confirming") {
    // Grouped orders get no parts, since payOut pays them in full with one transaction.
    change({ status: "sending", payments: order.wishes.together ? undefined : partsOf(order) });
  } else if (status === "sending") {
    await payOut(context, order);
  } else if (status === "refund_pending") {
    // Returns what actually arrived, not what was expected, to the sender on the chain it came
    // from.
    const hash = await depositWallet(context, order).pay(source.from, [BigInt(source.amount)]);
    change({ status: "refunded", refundHash: hash });
  }
}
