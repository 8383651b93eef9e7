import { isAppVersionAtLeast, isValidAppVersion } from "@/base/config/appVersion";
import type { AppVersionSetting } from "./appVersionClient";

/** The last answer of the relay and when it came (milliseconds since 1970). */
export type CheckedVersion = { setting: AppVersionSetting; at: number };

/** What the user put off with "remind later". */
type Snooze = { version: string | null; until: number | null };

const isNewer = (version: string) => isValidAppVersion(version) && !isAppVersionAtLeast(version);

/**
 * A version is forced only when there is a newer one to take. A snooze holds for answers that came before
 * its end, so it ends with the first check after that, not in the middle of what the user is doing.
 */
export function decideUpdate(
  checked: CheckedVersion | undefined,
  snooze: Snooze,
): "none" | "offered" | "forced" {
  if (!checked || !isNewer(checked.setting.latest_version)) return "none";
  if (isNewer(checked.setting.min_version)) return "forced";
  const isSnoozed =
    snooze.version === checked.setting.latest_version &&
    snooze.until !== null &&
    checked.at <= snooze.until;
  return isSnoozed ? "none" : "offered";
}
