import { appInfo } from "@/platform/appInfo";
import { isAppVersionAtLeast, isValidAppVersion } from "./appVersion";
import { isFeatureHidden, parseServerConfig } from "./serverConfig";

const version = jest.spyOn(appInfo, "version");

test.each([
  ["1.4.0", "1.4", true],
  ["1.4.0", "1.4.1", false],
  ["1.10.0", "1.9.9", true],
  ["1.4", "1.4.0.1", false],
  [undefined, "0.0.1", false],
])("app version %p is at least %s: %p", (mine, wanted, atLeast) => {
  version.mockReturnValue(mine);
  expect(isAppVersionAtLeast(wanted)).toBe(atLeast);
});

test("a valid version has one to four numbers", () => {
  const texts = ["1", "1.2.3.4", "1.2.3.4.5", "v1.2", "1.2-beta", "1..2", "1.2\n", ""];
  expect(texts.filter(isValidAppVersion)).toEqual(["1", "1.2.3.4"]);
});

test("a feature is hidden in exactly the versions that are listed", () => {
  version.mockReturnValue("1.4.2");
  const hidden = (hiddenFeaturesByVersion: unknown) =>
    isFeatureHidden(parseServerConfig({ hiddenFeaturesByVersion }), "mining");
  expect(hidden({ "1.4.2": ["mining"] })).toBe(true);
  expect(hidden({ "1.4.2": ["card"], "1.4.2@android": ["mining"] })).toBe(true);
  expect(hidden({ "1.4": ["mining"], "1.4.2": "mining" })).toBe(false);
  expect(isFeatureHidden(null, "mining")).toBe(false);
});

test("fields of the wrong type count as missing, and don't affect the others", () => {
  const document = JSON.parse(`{
    "isNVTEnabled": "yes", "bannerLinkUrl": 5, "defaultGasFee": "0.02", "defaultGasFeeShielded": "much",
    "navbarTabsV7": ["Norvane", 7], "nvtConfig": [{ "identifier": "a", "fixedFee": "5" }, { "fixedFee": -5 }, 3],
    "swapLargeOrderThresholdTovi": -0.1,
    "chainId": { "MAIN_NET": { "tron": 1, "ethereum": "1" }, "TEST_NET_2": [] },
    "otherAssets": { "swapMainnetRelayUrl": "https://relay", "tronProApiKey": null },
    "contracts": { "__proto__": "0x1" }, "unknown": true
  }`) as unknown;
  expect(parseServerConfig(document)).toEqual({
    defaultGasFee: "0.02",
    navbarTabsV7: ["Norvane"],
    nvtConfig: [{ identifier: "a" }, {}],
    chainId: { MAIN_NET: { tron: 1 } },
    otherAssets: { swapMainnetRelayUrl: "https://relay" },
    contracts: JSON.parse('{ "__proto__": "0x1" }'),
  });
});
