import { twoDigits } from "@/base/dates/countdown";
import { parseSwapTs } from "./stages";

type Seconds = number | undefined;

/** Prefers the relay's own countdown, since the device's clock may be wrong. */
export function swapOrderRemainingSeconds(
  remainingSeconds: Seconds,
  expiresAt: string | undefined,
  now: number,
): Seconds {
  if (Number.isFinite(remainingSeconds)) return Math.max(0, Math.floor(remainingSeconds!));
  const end = parseSwapTs(expiresAt);
  return Number.isFinite(end) ? Math.max(0, Math.ceil((end - now) / 1000)) : undefined;
}

export const isSwapCountdownExpired = (
  ...order: Parameters<typeof swapOrderRemainingSeconds>
): boolean => swapOrderRemainingSeconds(...order) === 0;

/** "01:05". */
export function formatDurationSeconds(seconds: Seconds): string {
  if (seconds === undefined) return "—";
  const whole = Math.max(0, Math.floor(seconds));
  return [Math.floor(whole / 60), whole % 60].map(twoDigits).join(":");
}
