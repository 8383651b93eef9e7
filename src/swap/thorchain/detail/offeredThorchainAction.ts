import {
  canCancelThorchainOrder,
  isThorchainAwaitingPayment,
  isThorchainSell,
  isThorchainTerminalStatus,
  type ThorchainOrder,
} from "../relay/thorchainOrder";

type PaymentStatus = {
  /** Somebody knows of a payment. */
  isPaid: boolean;
  /** One is signed, and may arrive or not. */
  isOutcomeUnknown: boolean;
  /** Nobody else has paid a buy's coins. */
  canDeposit: boolean;
  /** It was paid on this screen. */
  isSubmitted: boolean;
  /** The time to pay has run out. */
  isOver: boolean;
  /** It is being paid or given up. */
  isPending: boolean;
  /** The screen shows the order's progress, not its terms. */
  isFollowed: boolean;
};

/** `pay`: or give it up. `resume`: send again what is signed, and nothing else. */
type OfferedThorchainAction = "pay" | "resume" | "cancel" | "done" | "goHome" | "nothing";

/** What the user can do for an order over Thorchain. */
export function offeredThorchainAction(
  order: Pick<ThorchainOrder, "kind" | "status">,
  status: PaymentStatus,
): OfferedThorchainAction {
  const { isOutcomeUnknown, isSubmitted, isOver } = status;
  const isEnded = isThorchainTerminalStatus(order.status);
  if (isOutcomeUnknown && !isSubmitted) {
    // Coins can be on their way for long after the order's time; the token has to come within it.
    const mayArrive = isThorchainSell(order)
      ? isThorchainAwaitingPayment(order.status) && !isOver
      : status.canDeposit && !isEnded;
    if (mayArrive) return "resume";
  }
  if (!isOutcomeUnknown && canCancelThorchainOrder(order, status.isPaid))
    return isOver ? "cancel" : "pay";
  if (isEnded && status.isFollowed) return "done";
  return status.isPending || isSubmitted ? "goHome" : "nothing";
}
