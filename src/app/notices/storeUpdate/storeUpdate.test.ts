/*
 * Tests the path from the relay's response to the upgrade page in pieces: the decision, the
 * snooze, the validation of the response and the choice of channel and page. The decisions are
 * computed from plain values, without rendering the hook or the dialog. Only the app's version,
 * the installer and `fetch` are mocked.
 */
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { appInfo } from "@/platform/appInfo";
import { getAppChannel } from "./appChannel";
import { getAppVersionSetting, type AppVersionSetting } from "./appVersionClient";
import { decideUpdate } from "./updateDecision";
import { upgradePages } from "./upgradePage";

/**
 * Apart from the two versions, these are the values that `getAppVersionSetting` fills in for
 * missing fields, so the validation test can compare with them.
 */
const setting = (latest: string, min = ""): AppVersionSetting => ({
  channel: "android_apk",
  latest_version: latest,
  min_version: min,
  remind_after_hours: 1,
  download_url: "",
});

beforeEach(() => jest.spyOn(appInfo, "version").mockReturnValue("1.2.0"));
afterEach(() => jest.restoreAllMocks());

// In the second row the minimum is above the installed 1.2.0, but the latest version is 1.2.0 too.
// With nothing newer to install, the decision is "none" before the minimum is looked at.
test.each([
  ["a version below the minimum", "1.3.0", "1.2.5", "forced"],
  ["a minimum above the latest version", "1.2.0", "1.3.0", "none"],
  ["a newer version with only two parts", "1.3", "", "offered"],
  ["an invalid version", "1.3.0-beta", "1.2.5", "none"],
] as const)(
  "the update decision for %s (latest %p, minimum %p) is %p",
  (_, latest, min, decision) => {
    const checked = { setting: setting(latest, min), at: 1000 };
    expect(decideUpdate(checked, { version: null, until: null })).toBe(decision);
  },
);

test.each([
  ["hides the postponed version", "1.3.0", 1000, "none"],
  ["ends with the first response after its deadline", "1.3.0", 1001, "offered"],
  ["doesn't hide another version", "1.3.1", 1000, "offered"],
] as const)("Remind Later %s", (_, latest, at, decision) => {
  // The end itself still belongs to the snooze: a response at 1000 is hidden, one at 1001 is not.
  const snooze = { version: "1.3.0", until: 1000 };
  expect(decideUpdate({ setting: setting(latest), at }, snooze)).toBe(decision);
  // The minimum 1.2.5 is above the installed 1.2.0, and it's compared before the snooze, so
  // postponing can't hide a forced update.
  expect(decideUpdate({ setting: setting(latest, "1.2.5"), at }, snooze)).toBe("forced");
});

test("each field of the relay's response is validated, and invalid fields count as missing", async () => {
  useServerConfigStore
    .getState()
    .setServerConfig({ otherAssets: { swapMainnetRelayUrl: "https://relay.test" } });
  // The first answer has spaces to trim, a zero to keep and a URL of the wrong type. In the
  // second, the relay's own channel wins over the requested one, and the hours are a string, so
  // they become 1.
  const answers = [
    { latest_version: " 1.3.0 ", remind_after_hours: 0, download_url: 7 },
    { channel: "android_play", remind_after_hours: "5" },
    null,
  ];
  const relay = jest.spyOn(globalThis, "fetch");
  // The answers are queued, and each call of `ask` uses up the next one.
  for (const answer of answers) relay.mockResolvedValueOnce(Response.json(answer));
  const ask = () => getAppVersionSetting("MAIN_NET", { channel: "android_apk" });

  expect(await ask()).toEqual({ ...setting("1.3.0"), remind_after_hours: 0 });
  expect(await ask()).toEqual({ ...setting(""), channel: "android_play" });
  expect(await ask()).toEqual(setting(""));
  expect(relay.mock.calls[0]?.[0]).toBe("https://relay.test/swap/app-version?channel=android_apk");
});

test("only apps installed outside the store are updated from the relay's URL, and only over https", () => {
  // The scheme may be in capitals.
  expect(upgradePages("android_apk", "HTTPS://get.test/app.apk")).toHaveLength(1);
  expect(upgradePages("android_apk", "http://get.test/app.apk")).toEqual([]);
  expect(upgradePages("android_play", "https://get.test/app.apk")).toEqual([]);

  const installer = jest.spyOn(appInfo, "installerPackageName") as jest.SpyInstance;
  expect(getAppChannel()).toBe("android_apk");
  installer.mockReturnValue("com.android.vending");
  expect(getAppChannel()).toBe("android_play");
  // An installer that can't be read counts as unknown, which means "android_apk".
  installer.mockImplementation(() => {
    throw new Error("no such module");
  });
  expect(getAppChannel()).toBe("android_apk");
});
