// Decides which ways of leaving a screen are blocked. Replacing the screen or the whole stack always works.
const BY_GOING_BACK = ["GO_BACK", "POP_TO", "POP_TO_TOP", "NAVIGATE"];

type Situation = {
  /** The screen has appeared, and nothing blocks leaving it. */
  isAllowed: boolean;
  /** The screen is already closing. */
  isClosing: boolean;
};

export function isRemovalBlocked(action: string, { isAllowed, isClosing }: Situation): boolean {
  if (action === "POP") return !isAllowed;
  return BY_GOING_BACK.includes(action) && (!isAllowed || isClosing);
}
