import { isAppVersionAtLeast, isValidAppVersion } from "@/base/config/appVersion";
import type { AppVersionSetting } from "./appVersionClient";

/** The relay's last response, and when it arrived (milliseconds since 1970). */
export type CheckedVersion = { setting: AppVersionSetting; at: number };

/** What the user postponed with "Remind Later". */
type Snooze = { version: string | null; until: number | null };

const isNewer = (version: string) => isValidAppVersion(version) && !isAppVersionAtLeast(version);

/**
 * An update is forced only if there's a newer version to install. A snooze lasts until the first check after its end,
 * so that the dialog doesn't open in the middle of what the user is doing.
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
