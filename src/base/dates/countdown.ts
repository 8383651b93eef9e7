const clock = (seconds: number): string =>
  [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");

/** The text one second after the given one. Callers stop at "00:00:00". */
export const formatCountDown = (hours: number, minutes: number, seconds: number): string =>
  clock(Math.max(0, hours * 3600 + minutes * 60 + seconds - 1));

/** The time left until a moment; "00:00:00" once it has come. */
export function getCountdown(target: Date | number): string {
  const left = Number(target) - Date.now();
  return clock(left > 0 ? Math.trunc(left / 1000) : 0);
}
