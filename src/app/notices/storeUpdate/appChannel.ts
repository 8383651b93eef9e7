import { appInfo } from "@/platform/appInfo";

/** Where this installation comes from, and so where its next version does. */
export type AppChannel = "android_play" | "android_apk" | "ios";

/** The package name of the store that installed the app; null when there is none or it can't be told. */
export function getInstallerPackageName(): string | null {
  try {
    return appInfo.installerPackageName() || null;
  } catch {
    return null;
  }
}

export const getAppChannel = (): AppChannel =>
  getInstallerPackageName() === "com.android.vending" ? "android_play" : "android_apk";
