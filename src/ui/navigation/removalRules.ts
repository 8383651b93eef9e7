// Which ways off a screen are refused. Replacing it, or the whole stack, always works.
const BY_GOING_BACK = ["GO_BACK", "POP_TO", "POP_TO_TOP", "NAVIGATE"];

type Situation = {
  /** The screen has appeared, and nothing holds it. */
  isAllowed: boolean;
  /** A swipe already takes it away. */
  isClosing: boolean;
};

export function isRemovalBlocked(action: string, { isAllowed, isClosing }: Situation): boolean {
  if (action === "POP") return !isAllowed;
  return BY_GOING_BACK.includes(action) && (!isAllowed || isClosing);
}
