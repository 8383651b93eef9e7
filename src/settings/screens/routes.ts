import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { SettingsSource } from "../settingsSource";

export type SettingsRoutes = {
  /** Without a source, it shows the main wallet's settings. */
  settingsPage: { source?: SettingsSource } | undefined;
  preferences: { source?: SettingsSource } | undefined;
  addANewNetwork: undefined;
  backup: undefined;
  about: undefined;
  appLogs: undefined;
  termsOfService: undefined;
  supportChat: undefined;
  icloudBackup: undefined;
  icloudRestore: undefined;
};

/** Only builds with the gallery can open these screens by URL. */
const forDevelopers = process.env.EXPO_PUBLIC_GALLERY === "1" ? { path: [] } : {};

export const settingsRoutes = {
  settingsPage: {
    component: lazyScreen(async () => (await import("./Settings")).Settings),
    title: "navigation:screenTitle.settings",
    path: ["source"],
    allowsMissingIds: true,
  },
  preferences: {
    component: lazyScreen(async () => (await import("./Preferences")).Preferences),
    title: "navigation:screenTitle.preferences",
    path: ["source"],
    allowsMissingIds: true,
  },
  addANewNetwork: {
    component: lazyScreen(async () => (await import("./AddANewNetwork")).AddANewNetwork),
    title: "navigation:screenTitle.addANewNetwork",
    path: [],
  },
  // No path, since this screen only opens with a one-time permission.
  backup: {
    component: lazyScreen(async () => (await import("./Backup")).Backup),
    title: "navigation:screenTitle.backup",
  },
  about: {
    component: lazyScreen(async () => (await import("./About")).About),
    title: "navigation:screenTitle.about",
    path: [],
  },
  appLogs: {
    component: lazyScreen(async () => (await import("./AppLogs")).AppLogs),
    title: "navigation:screenTitle.appLogs",
    path: [],
  },
  termsOfService: {
    component: lazyScreen(async () => (await import("./TermsOfService")).TermsOfService),
    title: "navigation:screenTitle.termsOfService",
    path: [],
  },
  supportChat: {
    component: lazyScreen(async () => (await import("./SupportChat")).SupportChatWebView),
    title: "navigation:screenTitle.supportChat",
    path: [],
  },
  // Nothing links here, since no device that the app is built for has a cloud folder.
  icloudBackup: {
    component: lazyScreen(async () => (await import("./ICloudBackup")).ICloudBackup),
    title: "navigation:screenTitle.icloudBackup",
    ...forDevelopers,
  },
  icloudRestore: {
    component: lazyScreen(async () => (await import("./ICloudRestore")).ICloudRestore),
    title: "navigation:screenTitle.icloudRestore",
    ...forDevelopers,
  },
} satisfies RoutesOf<SettingsRoutes>;
