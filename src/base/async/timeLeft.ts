/** How much is left of a period of `ms` that began at `since`. Never more than `ms`, even if the clock was set back. */
export const timeLeft = (ms: number, since: number): number =>
  Math.min(ms, Math.max(0, ms - (Date.now() - since)));
