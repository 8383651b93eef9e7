export const twoDigits = (part: number): string => String(part).padStart(2, "0");

const isPositive = (seconds: number) => Number.isFinite(seconds) && seconds > 0;

/** "01:02:05"; the hours go on beyond 24. What has passed is "00:00:00". */
export function clockText(seconds: number): string {
  const wholeSeconds = isPositive(seconds) ? Math.floor(seconds) : 0;
  return [Math.floor(wholeSeconds / 3600), Math.floor(wholeSeconds / 60) % 60, wholeSeconds % 60]
    .map(twoDigits)
    .join(":");
}

/** "1d 2h 3m 4s", from the first unit that counts on, and from `least` at the latest. */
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

/** The text one second after the given one. Callers stop at "00:00:00". */
export const formatCountDown = (hours: number, minutes: number, seconds: number): string =>
  clockText(hours * 3600 + minutes * 60 + seconds - 1);

/** The time left until a moment; "00:00:00" once it has come. */
export const getCountdown = (target: Date | number): string =>
  clockText((Number(target) - Date.now()) / 1000);
