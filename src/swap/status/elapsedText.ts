/*
 * Formats a duration with at most its two largest units, rounded down to whole seconds.
 */
import { twoDigits } from "@/base/dates/countdown";

/** "1h 05m", "3m 07s" or "42s". */
export function elapsedText(ms: number): string {
  // NaN, infinite and negative durations all count as 0.
  const seconds = Number.isFinite(ms) ? Math.max(0, Math.floor(ms / 1000)) : 0;
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor(seconds / 60) % 60;
  if (hours > 0) return `${hours}h ${twoDigits(minutes)}m`;
  return minutes > 0 ? `${minutes}m ${twoDigits(seconds % 60)}s` : `${seconds}s`;
}
