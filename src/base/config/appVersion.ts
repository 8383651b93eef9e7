import { appInfo } from "@/platform/appInfo";

export const getAppVersion = (): string => appInfo.version() || "0.0.0";

/** One to four groups of digits, joined by single points. */
export const isValidAppVersion = (text: string): boolean => /^\d+(\.\d+){0,3}$/.test(text);

const parts = (version: string): number[] =>
  version.split(".").map((part) => Number(/^\d+/.exec(part)?.[0] ?? 0));

/** Parts compare as numbers: 1.10.0 is newer than 1.9.9, and 1.4 is the same as 1.4.0. */
export function isAppVersionAtLeast(text: string): boolean {
  const mine = parts(getAppVersion());
  const wanted = parts(text);
  for (let at = 0; at < Math.max(mine.length, wanted.length); at += 1) {
    const difference = (mine[at] ?? 0) - (wanted[at] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return true;
}
