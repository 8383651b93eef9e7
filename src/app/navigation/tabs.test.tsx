/*
 * Checks which tabs visibleTabs returns for different remote configurations, all on the main
 * network.
 */
import { getAppVersion } from "@/base/config/appVersion";
import type { ServerConfig } from "@/base/config/serverConfig";
import { visibleTabs, type TabRoute } from "./tabs";

const card = { creditCardMainnetUrl: "https://card.example" };
/**
 * Built from the current version, so the entry still matches after a version change.
 */
const hidden = { hiddenFeaturesByVersion: { [`${getAppVersion()}@android`]: ["mining"] } };

// In the second row, Kavo and Settings match no tab. The result is filtered from TABS, so the
// repeated Card appears once, after mining.
test.each<[string, ServerConfig | null, TabRoute[]]>([
  ["before the configuration has loaded", null, ["wallet", "vexa", "otherAssets"]],
  [
    "in the bar's own order, without duplicates",
    { navbarTabsV7: ["Card", "Norvane", "Card", "Mining", "Kavo", "Settings"], ...card },
    ["wallet", "mining", "card"],
  ],
  ["without a card service", { navbarTabsV7: ["Card", "Wallet"] }, ["wallet"]],
  [
    "without features hidden in this version",
    { navbarTabsV7: ["Norvane", "Mining"], ...hidden },
    ["wallet"],
  ],
  ["the wallet if no tab is known", { navbarTabsV7: ["?"] }, ["wallet"]],
])("the visible tabs: %s", (_, config, expected) => {
  expect(visibleTabs(config, "MAIN_NET")).toEqual(expected);
});
