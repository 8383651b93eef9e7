// An order is paid or given up, never both. What is drawn can't tell: a payment begins a moment after the last word on
// it, and until then "Cancel" can still be pressed.
type OrderAction = { orderId: string; what: "pay" | "cancel" };

const runningActions = new Set<OrderAction>();

/** False when the other of the two is under way, on whichever screen: then nothing was done. */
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
