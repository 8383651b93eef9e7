export const twoDigits = (part: number): string => String(part).padStart(2, "0");

const isPositive = (seconds: number) => Number.isFinite(seconds) && seconds > 0;

/** Formats seconds as "01:02:05". There can be more than 24 hours. Anything below zero becomes "00:00:00". */
export function clockText(seconds: number): string {
  const wholeSeconds = isPositive(seconds) ? Math.floor(seconds) : 0;
  return [Math.floor(wholeSeconds / 3600), Math.floor(wholeSeconds / 60) % 60, wholeSeconds % 60]
    .map(twoDigits)
    .join(":");
}

/**
 * Formats seconds as "1d 2h 3m 4s". Starts with the first unit that isn't zero, or with `minUnit` if all larger ones
 * are zero.
 */
export function durationText(seconds: number, minUnit: "m" | "s" = "s"): string {
  const wholeSeconds = isPositive(seconds) ? Math.floor(seconds) : 0;
  const parts = [
    [Math.floor(wholeSeconds / 86_400), "d"],
    [Math.floor(wholeSeconds / 3600) % 24, "h"],
    [Math.floor(wholeSeconds / 60) % 60, "m"],
    [wholeSeconds % 60, "s"],
  ] as const;
  const first = parts.findIndex(([value, unit]) => value > 0 || unit === minUnit);
  return parts
    .slice(first)
    .map(([value, unit]) => `${value}${unit}`)
    .join(" ");
}

/** The countdown one second later. */
export const formatCountDown = (hours: number, minutes: number, seconds: number): string =>
  clockText(hours * 3600 + minutes * 60 + seconds - 1);

/** The time left until `target`, or "00:00:00" if it has passed. */
export const getCountdown = (target: Date | number): string =>
  clockText((Number(target) - Date.now()) / 1000);
