// An order can't be paid and canceled at the same time. The screen alone can't prevent it: a payment starts a moment
// after its final confirmation, and until then, "Cancel" can still be pressed.
type OrderAction = { orderId: string; what: "pay" | "cancel" };

const runningActions = new Set<OrderAction>();

/** Resolves to false, without running anything, if the order's other action is in progress on any screen. */
export async function runOrderAction(
  action: OrderAction,
  run: () => Promise<unknown>,
): Promise<boolean> {
  const { orderId, what } = action;
  const isBlocked = [...runningActions].some(
    (other) => other.orderId === orderId && other.what !== what,
  );
  if (isBlocked) return false;
  runningActions.add(action);
  try {
    await run();
    return true;
  } finally {
    runningActions.delete(action);
  }
}
