import {
  canCancelThorchainOrder,
  isThorchainAwaitingPayment,
  isThorchainSell,
  isThorchainTerminalStatus,
  type ThorchainOrder,
} from "../relay/thorchainOrder";

type PaymentStatus = {
  /** This device or the relay knows that the order was paid. */
  isPaid: boolean;
  /** A payment is signed, and may or may not arrive. */
  isOutcomeUnknown: boolean;
  /** A buy's deposit can be made or resumed. */
  canDeposit: boolean;
  /** The order was paid on this screen. */
  isSubmitted: boolean;
  /** The time to pay has run out. */
  isOver: boolean;
  /** The order is being paid or canceled. */
  isPending: boolean;
  /** The screen shows the order's progress, not its terms. */
  isFollowed: boolean;
};

/** `pay` comes with the choice to cancel. `resume` continues a signed payment, which can't be canceled. */
type OfferedThorchainAction = "pay" | "resume" | "cancel" | "done" | "goHome" | "nothing";

/** What the user can do with a Thorchain order. */
export function offeredThorchainAction(
  order: Pick<ThorchainOrder, "kind" | "status">,
  status: PaymentStatus,
): OfferedThorchainAction {
  const { isOutcomeUnknown, isSubmitted, isOver } = status;
  const isEnded = isThorchainTerminalStatus(order.status);
  if (isOutcomeUnknown && !isSubmitted) {
    // Coins may arrive after the time to pay has run out, but a token payment must arrive in time.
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
