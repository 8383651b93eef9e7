/*
 * Answers from native modules: expo-application for the ID and version, InstallSource for the
 * store.
 */
import { requireOptionalNativeModule } from "expo";
import { getAndroidId, nativeApplicationVersion } from "expo-application";
import type { AppInfo } from "./types";

/**
 * Null if the build doesn't include this module; the installer is then reported as null too.
 */
const installSource = requireOptionalNativeModule<{ getInstallerPackageName(): unknown }>(
  "InstallSource",
);

export const appInfo = {
  deviceId: async () => getAndroidId(),
  version: () => nativeApplicationVersion ?? undefined,
  installerPackageName: () => {
    try {
      const name = installSource?.getInstallerPackageName();
      return typeof name === "string" && name !== "" ? name : null;
    } catch {
      return null;
    }
  },
} satisfies AppInfo;
