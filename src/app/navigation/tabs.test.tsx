import { getAppVersion } from "@/base/config/appVersion";
import type { ServerConfig } from "@/base/config/serverConfig";
import { TABS, visibleTabs, type Tab, type TabRoute } from "./tabs";

const allBuilt = Object.fromEntries(
  Object.entries(TABS).map(([route, tab]) => [route, { ...tab, component: () => null }]),
) as unknown as Record<TabRoute, Tab>;

const card = { creditCardMainnetUrl: "https://card.example" };
const hidden = { hiddenFeaturesByVersion: { [`${getAppVersion()}@android`]: ["mining"] } };

test.each<[string, ServerConfig | null, TabRoute[]]>([
  ["before the configuration is there", null, ["wallet", "vexa", "otherAssets"]],
  [
    "in the bar's own order, each once",
    { navbarTabsV7: ["Card", "Norvane", "Card", "Mining", "Kavo", "Settings"], ...card },
    ["wallet", "mining", "card"],
  ],
  ["without a card service", { navbarTabsV7: ["Card", "Wallet"] }, ["wallet"]],
  [
    "without what this version hides",
    { navbarTabsV7: ["Norvane", "Mining"], ...hidden },
    ["wallet"],
  ],
  ["never none at all", { navbarTabsV7: ["?"] }, ["wallet"]],
])("tabs %s", (_, config, expected) => {
  expect(visibleTabs(config, "MAIN_NET", allBuilt)).toEqual(expected);
});

test("a tab whose feature does not exist yet does not show", () => {
  const walletOnly = { ...allBuilt, vexa: { ...allBuilt.vexa, component: undefined } };
  expect(visibleTabs(null, "MAIN_NET", walletOnly)).toEqual(["wallet", "otherAssets"]);
});
