import { appInfo } from "@/platform/appInfo";

/** Where the app was installed from, which is also where its updates come from. */
export type AppChannel = "android_play" | "android_apk" | "ios";

/** The package name of the store that installed the app; null if there's none or it's unknown. */
export function getInstallerPackageName(): string | null {
  try {
    return appInfo.installerPackageName() || null;
  } catch {
    return null;
  }
}

export const getAppChannel = (): AppChannel =>
  getInstallerPackageName() === "com.android.vending" ? "android_play" : "android_apk";
