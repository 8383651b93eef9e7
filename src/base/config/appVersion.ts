import { appInfo } from "@/platform/appInfo";

export const getAppVersion = (): string => appInfo.version() || "0.0.0";

/** One to four numbers, separated by dots. */
export const isValidAppVersion = (text: string): boolean => /^\d+(\.\d+){0,3}$/.test(text);

const parts = (version: string): number[] =>
  version.split(".").map((part) => Number(/^\d+/.exec(part)?.[0] ?? 0));

/** Compares the parts as numbers: 1.10.0 is newer than 1.9.9, and 1.4 is the same as 1.4.0. */
export function isAppVersionAtLeast(text: string): boolean {
  const current = parts(getAppVersion());
  const required = parts(text);
  for (let index = 0; index < Math.max(current.length, required.length); index += 1) {
    const difference = (current[index] ?? 0) - (required[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return true;
}
