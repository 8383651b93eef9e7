// The home screen's tabs. A feature exports its tab's component from its `screens/routes.ts`:
// `vexaTab = lazyScreen(...)`. Tabs that belong to an account set their header with `useTabHeader`.
import type { ComponentType } from "react";
import { resolveCardBaseUrl } from "@/base/config/cardBaseUrl";
import type { NetworkMode } from "@/base/config/networkModes";
import { isFeatureHidden, type ServerConfig } from "@/base/config/serverConfig";
import { cardTab } from "@/card/screens/routes";
import type { TextKey } from "@/i18n/keys";
import { tradeAndEarnTab } from "@/earn/screens/routes";
import { vexaTab } from "@/layer2/screens/routes";
import { miningTab } from "@/mining/screens/routes";
import type { LineIconName } from "@/ui/icons/LineIcon";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import { otherAssetsTab } from "./home/otherAssetsTab";

export type TabRoute = "wallet" | "vexa" | "otherAssets" | "tradeAndEarn" | "mining" | "card";

export type Tab = {
  component: ComponentType;
  /** Its names in the remote configuration. */
  listedAs: readonly string[];
  icon: LineIconName;
  label: TextKey;
  /** If undefined, the tab has no header. */
  title: TextKey | undefined;
  /** Another condition for showing the tab. */
  isOffered?: (config: ServerConfig | null, networkMode: NetworkMode) => boolean;
};

export const walletTab = lazyScreen(async () => (await import("./home/Wallet")).Wallet);

/** In the order of the tab bar. */
export const TABS: Record<TabRoute, Tab> = {
  wallet: {
    component: walletTab,
    listedAs: ["Norvane", "Wallet"],
    icon: "norvane",
    label: "navigation:bottomTabLabel.norvane",
    title: "navigation:bottomTabLabel.norvane",
  },
  vexa: {
    component: vexaTab,
    listedAs: ["Vexa"],
    icon: "vexa",
    label: "navigation:bottomTabLabel.vexa",
    title: "navigation:screenTitle.setupVexa",
  },
  otherAssets: {
    component: otherAssetsTab,
    listedAs: ["Other Assets"],
    icon: "coins",
    label: "navigation:bottomTabLabel.otherAssets",
    title: "navigation:screenTitle.otherAssets",
  },
  tradeAndEarn: {
    component: tradeAndEarnTab,
    listedAs: ["Zovid & Ivuv"],
    icon: "trend",
    label: "navigation:bottomTabLabel.tradeAndEarn",
    title: "navigation:screenTitle.tradeAndEarn",
  },
  mining: {
    component: miningTab,
    listedAs: ["Mining"],
    icon: "mining",
    label: "navigation:bottomTabLabel.mining",
    title: undefined,
    isOffered: (config) => !isFeatureHidden(config, "mining"),
  },
  card: {
    component: cardTab,
    listedAs: ["Card"],
    icon: "card",
    label: "navigation:bottomTabLabel.card",
    title: "navigation:screenTitle.card",
    isOffered: (config, networkMode) =>
      !isFeatureHidden(config, "norvaneCard") && resolveCardBaseUrl(networkMode, config) !== "",
  },
};

const WITHOUT_CONFIGURATION = ["Norvane", "Vexa", "Other Assets"];

/** The tabs that the remote configuration lists, or just the wallet if none of them can be shown. */
export function visibleTabs(config: ServerConfig | null, networkMode: NetworkMode): TabRoute[] {
  const listed = config?.navbarTabsV7 ?? WITHOUT_CONFIGURATION;
  const visible = (Object.keys(TABS) as TabRoute[]).filter((route) => {
    const { listedAs, isOffered } = TABS[route];
    const isListed = listedAs.some((name) => listed.includes(name));
    return isListed && (isOffered?.(config, networkMode) ?? true);
  });
  return visible.length > 0 ? visible : ["wallet"];
}
