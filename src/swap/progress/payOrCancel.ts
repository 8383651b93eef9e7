// An order is paid or given up, never both. What is drawn can't tell: a payment begins a moment after the last word on
// it, and until then "Cancel" can still be pressed.
type OrderAction = { orderId: string; what: "pay" | "cancel" };

const underWay = new Set<OrderAction>();

/** False when the other of the two is under way, on whichever screen: then nothing was done. */
export async function runOrderAction(
  doing: OrderAction,
  run: () => Promise<unknown>,
): Promise<boolean> {
  const { orderId, what } = doing;
  const isHeld = [...underWay].some((other) => other.orderId === orderId && other.what !== what);
  if (isHeld) return false;
  underWay.add(doing);
  try {
    await run();
    return true;
  } finally {
    underWay.delete(doing);
  }
}
