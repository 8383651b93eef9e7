/** What is left of so many ms that began at `since`. Never more than all of them: clocks are also set back. */
export const timeLeft = (ms: number, since: number): number =>
  Math.min(ms, Math.max(0, ms - (Date.now() - since)));
