import { ENV_CONFIG } from "@/base/config/env";
import { externalLinks } from "@/platform/externalLinks";
import type { AppChannel } from "./appChannel";

/** Where to get the next version, the best option first. The store pages come from the build settings. */
export function upgradePages(channel: AppChannel, downloadUrl: string): string[] {
  if (channel === "android_apk" && /^https:\/\/\S+$/i.test(downloadUrl)) return [downloadUrl];
  const pages =
    channel === "ios"
      ? [ENV_CONFIG.IOS_STORE_LINK, ENV_CONFIG.IOS_STORE_PAGE]
      : [ENV_CONFIG.ANDROID_STORE_LINK, ENV_CONFIG.ANDROID_STORE_PAGE];
  return pages.filter(Boolean);
}

/** Opens the first page that the system can open, or else the last one. */
export async function openUpgradePage(channel: AppChannel, downloadUrl: string): Promise<void> {
  const pages = upgradePages(channel, downloadUrl);
  try {
    for (const page of pages.slice(0, -1)) {
      if (await externalLinks.canOpen(page)) return await externalLinks.open(page);
    }
    const last = pages.at(-1);
    if (last) await externalLinks.open(last);
  } catch (error) {
    console.warn("[appVersion] the upgrade page did not open:", error);
  }
}
