/*
 * Checks how the store behaves when loads overlap, fail, repeat or end after a clear. `fetch` is
 * replaced by a mock that records each request in `asked` and leaves it open, so a test decides
 * when, and in which order, the responses arrive. Tests address requests by their index, which
 * starts at zero in each test because the list and the store are emptied first.
 */
import { ENV_CONFIG } from "./env";
import { isConfigMissing, useServerConfigStore } from "./useServerConfigStore";

type Asked = { url: string; answer: (body: unknown, status?: number) => Promise<void> };
const asked: Asked[] = [];
/**
 * Promise callbacks that are already queued run before this resolves, so the store can process a
 * response before the test looks at it.
 */
const settled = () => new Promise(setImmediate);

beforeEach(() => {
  asked.length = 0;
  // This also drops the configurations remembered per context. Otherwise, one test's MAIN_NET
  // configuration would reappear in the next.
  useServerConfigStore.getState().clearServerConfig();
  jest.spyOn(globalThis, "fetch").mockImplementation(
    (url) =>
      new Promise((resolve) => {
        asked.push({
          url: url as string,
          answer: (body, status = 200) => {
            // Strings are sent unchanged, so that a test can respond with something that isn't
            // JSON.
            resolve(
              new Response(typeof body === "string" ? body : JSON.stringify(body), { status }),
            );
            return settled() as Promise<void>;
          },
        });
      }),
  );
});

// Respond to every request. Otherwise, its timeout would keep running after the test.
afterEach(() => Promise.all(asked.map(({ answer }) => answer({}, 500))));

const main = { networkMode: "MAIN_NET", usePreviewData: false };
const test2 = { networkMode: "TEST_NET_2", usePreviewData: false };
const store = () => useServerConfigStore.getState();

test.each([
  ["MAIN_NET", false, "/ads/data.json"],
  ["My network", false, "/ads/data.json"],
  ["TEST_NET_2", false, "-test/ads/data.json"],
  ["MAIN_NET", true, "-test/ads/data-preview.json"],
])(
  "the configuration of %s (preview data: %p) comes from ...%s",
  async (networkMode, usePreviewData, end) => {
    void store().loadServerConfig({ networkMode, usePreviewData });
    // Nothing is awaited before this check, so the request has to start within the call itself.
    expect(asked.map(({ url }) => url)).toEqual([ENV_CONFIG.ADVERTISE_URL + end]);
    await asked[0]!.answer({ isNVTEnabled: true });
    expect(store()).toMatchObject({ status: "ready", serverConfig: { isNVTEnabled: true } });
  },
);

test("a late response for the previous network is ignored", async () => {
  void store().loadServerConfig(main);
  void store().loadServerConfig(test2);
  await asked[0]!.answer({ bannerLinkUrl: "main" });
  expect(store()).toMatchObject({ status: "loading", serverConfig: null, context: test2 });
  await asked[1]!.answer({ bannerLinkUrl: "test" });
  expect(store()).toMatchObject({ status: "ready", serverConfig: { bannerLinkUrl: "test" } });

  void store().loadServerConfig(main);
  void store().loadServerConfig(test2);
  // Indexes 2 and 3 are the second pair of loads. The newer one ends first, and the older one's
  // failure must not turn "ready" into "error".
  await asked[3]!.answer({ bannerLinkUrl: "newer" });
  await asked[2]!.answer("gone", 500);
  expect(store()).toMatchObject({ status: "ready", serverConfig: { bannerLinkUrl: "newer" } });
});

test("a configuration that couldn't be loaded counts as missing, even during a retry", async () => {
  const isMissing = () => isConfigMissing(store());
  const seen: boolean[] = [];
  const stop = useServerConfigStore.subscribe(() => seen.push(isMissing()));
  void store().loadServerConfig(main);
  await asked[0]!.answer({}, 503);
  void store().ensureServerConfig(main);
  await asked[1]!.answer({}, 503);
  void store().loadServerConfig(test2);
  void store().loadServerConfig(main);
  await asked[3]!.answer({});
  stop();
  // One entry per store update: main loads, fails, is retried, and fails again; then test2 loads,
  // main loads, and main arrives. The sixth is false because the failure belonged to main before
  // the switch, and `hadFailed` only carries over within the same context.
  expect(seen).toEqual([false, true, true, true, false, false, false]);
});

test("a configuration stays in use if reloading it fails, even after switching to another network and back", async () => {
  const held = { serverConfig: { bannerLinkUrl: "main" }, context: main };
  void store().loadServerConfig(main);
  await asked[0]!.answer({ bannerLinkUrl: "main" });
  void store().loadServerConfig({ ...main });
  expect(store()).toMatchObject({ status: "loading", ...held });
  await asked[1]!.answer({}, 503);
  expect(store()).toMatchObject({ status: "error", ...held });

  void store().loadServerConfig(test2);
  await asked[2]!.answer("<html>", 502);
  expect(store()).toMatchObject({ status: "error", serverConfig: null });
  void store().loadServerConfig(main);
  await asked[3]!.answer("<html>");
  expect(store()).toMatchObject({ status: "error", ...held });

  // The older configuration is still held, but the status is "error", so this sends a new request
  // instead of returning at once.
  void store().ensureServerConfig(main);
  await asked[4]!.answer({ bannerLinkUrl: "newer" });
  expect(store()).toMatchObject({ status: "ready", serverConfig: { bannerLinkUrl: "newer" } });
});

// Each row is a list of arguments, so the first body is the array [1]. The quoted "text" is valid
// JSON but not an object, while "<html>" isn't JSON at all.
test.each([[[1]], [null], [7], ['"text"'], ["<html>"], [""]])(
  "a response of %j isn't a configuration",
  async (body) => {
    const load = store().loadServerConfig(main);
    await asked[0]!.answer(body);
    await load;
    expect(store()).toMatchObject({ status: "error", serverConfig: null });
  },
);

test("callers that wait for the same configuration share one request", async () => {
  // The first call sets the pending load before it returns, so the other two find it. The copied
  // context matches because contexts are compared by their fields.
  const waiting = Promise.all([main, { ...main }, main].map(store().ensureServerConfig));
  expect(asked).toHaveLength(1);
  await asked[0]!.answer({});
  await waiting;
  await store().ensureServerConfig(main);
  expect(asked).toHaveLength(1);

  void store().ensureServerConfig(test2);
  await asked[1]!.answer({}, 500);
  void store().ensureServerConfig(test2);
  expect(asked).toHaveLength(3);
});

test("a cleared store stays empty, even if a load finishes afterward", async () => {
  void store().loadServerConfig(main);
  // Clearing starts a new turn, so the open load is no longer the latest and its response is
  // dropped.
  store().clearServerConfig();
  await asked[0]!.answer({ bannerLinkUrl: "main" });
  expect(store()).toMatchObject({ status: "idle", serverConfig: null, context: null });
});
