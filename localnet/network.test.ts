/*
 * Starts a real network before each test and calls it over HTTP as the wallet, a browser or
 * another process would. Through `network.control` the tests plan faults, change what services
 * answer and read the list of calls, then compare this with what the client received. All tests
 * share the `network` variable. Some close it and start another with a fixed port, a state folder
 * or a built app, and the helpers follow because they read the origin at each call. Temporary
 * folders are collected and removed at the end.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { type IncomingMessage, request } from "node:http";
import { tmpdir } from "node:os";
import path from "node:path";
import { builtApp } from "./app";
import { type LocalNetwork, startLocalNetwork } from "./network";
import { createWeather } from "./weather";

/**
 * A test that assigns a new network must close the current one first, because `afterEach` closes
 * only the one held here.
 */
let network: LocalNetwork;
const folders: string[] = [];

const newFolder = () => {
  const folder = mkdtempSync(path.join(tmpdir(), "local-network-"));
  folders.push(folder);
  return folder;
};
const get = (where: string, headers = {}) => fetch(network.origin + where, { headers });
/**
 * No content type is set, and none is needed: the server tries to parse a body as JSON unless it
 * is multipart form data.
 */
const post = (where: string, body: unknown) =>
  fetch(network.origin + where, { method: "POST", body: JSON.stringify(body) });
const ANNOUNCEMENTS = "/net/main/swap-relay/swap/announcements";
const KEY_REQUEST = "/v1/json-rpc/onboarding";
// With this seed, the weather would fail three calls in a row if nothing prevented it.
const SEED = 3;
const device = { deviceId: "00112233aabbccdd", appId: "d41c07ab" };

beforeEach(async () => {
  network = await startLocalNetwork();
});
afterEach(() => network.close());
afterAll(() => folders.forEach((folder) => rmSync(folder, { recursive: true })));

test("the services respond in the format that the app expects", async () => {
  const { otherAssets } = await (await get("/net/app-data-test/ads/data.json")).json();
  expect(otherAssets.swapTestnetRelayUrl).toBe(`${network.origin}/net/test/swap-relay`);
  const version = await get("/net/test/swap-relay/swap/app-version?channel=android_apk");
  expect(await version.json()).toMatchObject({ channel: "android_apk", remind_after_hours: 24 });
  expect(await (await get(ANNOUNCEMENTS)).json()).toEqual({ announcements: [] });
  const refused = await get("/net/third/nns/v1/00000000");
  // The frame header must be present even on a refusal, since the server sets it before looking
  // for a route.
  expect([refused.status, refused.headers.get("x-frame-options")]).toEqual([400, "DENY"]);
  expect(await (await post(KEY_REQUEST, device)).json()).toEqual({ payload: expect.any(String) });
  expect((await post(KEY_REQUEST, {})).status).toBe(400);
});

test("a planned fault affects only the next matching calls", async () => {
  // `times` counts matching calls only. The call for `data.json` in between gets 200 and leaves
  // the second 503 for the next announcement call.
  network.control.next({ path: "/swap/announcements", times: 2, status: 503 });
  const statuses = [];
  for (const where of [
    ANNOUNCEMENTS,
    "/net/app-data/ads/data.json",
    ANNOUNCEMENTS,
    ANNOUNCEMENTS,
  ]) {
    statuses.push((await get(where)).status);
  }
  expect(statuses).toEqual([503, 200, 503, 200]);
  // Calls that met a fault are listed too, so two 503s and one 200 make three.
  expect(network.control.calls({ path: "/swap/announcements" })).toHaveLength(3);
});

test("a fault can replace the response with a status, a page, or a broken connection, before or after the service's work", async () => {
  const where = "/net/mining-pool/api/user/registration-code";
  // The number of mails shows whether the service did its work, whatever the client saw.
  const letters = () => network.control.mail.read().length;
  const requestCode = () => post(where, { email: "ada@example.org" });
  // The last column is the running total of mails. A status without `after` replaces the service's
  // work, so the first and fourth rows add none. With `after`, or with `drop` alone, the work is
  // done and only its response is replaced or lost.
  for (const [fault, seen, sent] of [
    [{ status: 503 }, 503, 0],
    [{ status: 503, after: true }, 503, 1],
    [{ body: "<p>Sign in", after: true }, "<p>Sign in", 2],
    [{ status: 503, drop: true }, "fetch failed", 2],
    [{ drop: true }, "fetch failed", 3],
  ] as const) {
    network.control.next({ path: where, ...fault });
    const answer = await requestCode().then(
      async (got) => (got.ok ? got.text() : got.status),
      (error: Error) => error.message,
    );
    // The fault is part of both sides so that a failed comparison shows which row it was.
    expect([fault, answer, letters()]).toEqual([fault, seen, sent]);
  }
});

test("the weather repeats with the same seed, never fails three times in a row, and gives way to planned faults", async () => {
  const weather = createWeather();
  // Begins the weather again and draws 20,000 faults for one kind of call. `between` runs before
  // each draw.
  const day = (seed: number, between = () => {}) => {
    weather.begin(seed);
    return Array.from({ length: 20_000 }, () => {
      between();
      return weather.nextFault("GET /fees");
    });
  };
  const first = day(SEED);
  // Draws for another kind of call in between must not shift this one's sequence. Otherwise the
  // order of unrelated requests would change the result of a seed.
  expect(day(SEED, () => weather.nextFault("POST /tx"))).toEqual(first);
  expect(day(SEED + 1)).not.toEqual(first);
  // A draw with only a delay has one key and counts as a success. A second key means that the call
  // fails.
  const failed = first.map((met) => (Object.keys(met!).length > 1 ? "x" : "-")).join("");
  // Two failures in a row must really occur, or the next check would also pass for weather that
  // hardly fails.
  expect(failed).toContain("xx");
  expect(failed).not.toContain("xxx");

  // The server takes a call as the wallet's own by this header, provided that its referer isn't a
  // page under /net/.
  const ofWallet = { "sec-fetch-dest": "empty" };
  const { next, calls } = network.control;
  const met = () => calls({ path: ANNOUNCEMENTS }).at(-1)!;
  await get(ANNOUNCEMENTS, ofWallet);
  expect(met().weather).toBeUndefined();
  network.control.weather.begin({ seed: SEED });
  await get(ANNOUNCEMENTS);
  // The weather is on now, but this call lacks the wallet's header and so is left alone.
  expect(met().weather).toBeUndefined();
  next({ path: ANNOUNCEMENTS, status: 418 });
  expect((await get(ANNOUNCEMENTS, ofWallet)).status).toBe(418);
  expect(met().weather).toBeUndefined();
  await get(ANNOUNCEMENTS, ofWallet);
  // `toEqual` accepts no further key, so with this seed the weather may slow this call but not
  // fail it. Another seed could break this line.
  expect(met().weather).toEqual({ delay: expect.any(Number) });
  network.control.weather.end();
  await get(ANNOUNCEMENTS, ofWallet);
  expect(met().weather).toBeUndefined();
});

test("JSON-RPC calls are matched by their method", async () => {
  network.control.next({ method: "kelvsnp_txSend", rpcError: { code: -32010, message: "locked" } });
  const call = (method: string) => post("/net/main/nowhere/v1/", { jsonrpc: "2.0", id: 7, method });
  // The planned fault names another method, so this call passes it by and ends as an ordinary 404
  // at a path without a service.
  expect((await call("kelvsnp_status")).status).toBe(404);
  const refused = await call("kelvsnp_txSend");
  // JSON-RPC reports the error in the body, so the HTTP status stays 200, and the caller's id, 7,
  // comes back.
  expect(refused.status).toBe(200);
  expect(await refused.json()).toEqual({
    jsonrpc: "2.0",
    id: 7,
    error: { code: -32010, message: "locked" },
  });
  expect(network.control.calls({ method: "kelvsnp_txSend" })).toHaveLength(1);
});

test("a response can be dropped or delayed", async () => {
  network.control.next({ path: KEY_REQUEST, drop: true });
  await expect(post(KEY_REQUEST, device)).rejects.toThrow("fetch failed");
  // The list must have exactly one entry: the service got the request, and the client didn't
  // repeat it by itself after the broken connection.
  expect(network.control.calls()).toMatchObject([{ body: device }]);

  network.control.next({ path: ANNOUNCEMENTS, delay: 150 });
  const start = performance.now();
  // Not awaited, so that the command below runs while this request is still open.
  const late = get(ANNOUNCEMENTS);
  network.control.announcements.show([{ id: 1, message: "New", display_frequency: "once" }]);
  expect((await late).status).toBe(200);
  // Ten milliseconds less than the delay, so that small differences between timer and clock don't
  // fail the test.
  expect(performance.now() - start).toBeGreaterThan(140);
});

test("other processes can run the same commands over HTTP", async () => {
  // A name such as "remoteConfig/change" becomes the service and command in the path. Without a
  // body, the JSON value null is sent.
  const runCommand = (name: string, body: unknown = null) => post(`/net/_control/${name}`, body);
  await runCommand("next", { method: "GET", path: ANNOUNCEMENTS, status: 500 });
  expect((await get(ANNOUNCEMENTS)).status).toBe(500);
  await runCommand("remoteConfig/change", {
    document: "main",
    members: { navbarTabsV7: ["Card"] },
  });
  // Only the named member changes. `isNVTEnabled` must still be there with its earlier value.
  expect(await (await get("/net/app-data/ads/data.json")).json()).toMatchObject({
    navbarTabsV7: ["Card"],
    isNVTEnabled: true,
  });
  const calls = await get(`/net/_control/calls?path=${ANNOUNCEMENTS}`);
  // Exactly one entry, since commands are handled before calls are recorded and the path filter
  // leaves out the other requests.
  expect(await calls.json()).toMatchObject([{ method: "GET", status: 500 }]);
  await runCommand("reset");
  expect((await (await get("/net/app-data/ads/data.json")).json()).navbarTabsV7).not.toEqual([
    "Card",
  ]);
  // A command with a typo must not look as if it had worked.
  expect((await runCommand("next", { path: ANNOUNCEMENTS, statsu: 500 })).status).toBe(400);
  // Every plain object inherits `toString`, so looking up the name alone would find a function.
  // The server accepts only a service's own members.
  expect((await runCommand("remoteConfig/toString")).status).toBe(404);
});

test("only this machine's own pages and tools can run commands, and the listed calls contain no keys", async () => {
  const wallet = { mnemonic: ["abandon", "ability"], spendKeyRootSeed: "5eed", privacyLevel: "x" };
  await post(KEY_REQUEST, { ...device, wallet });
  const { port } = new URL(network.origin);
  // Uses `request` from node:http so that the test can choose the host and origin headers itself.
  // The connection goes to this machine whatever they say.
  const sendCommand = async (headers: Record<string, string>) => {
    const answer = await new Promise<IncomingMessage>((resolve) => {
      request({ port, path: "/net/_control/calls", headers }, resolve).end();
    });
    return { status: answer.statusCode, text: (await answer.toArray()).join("") };
  };
  const [host, foreign] = [`localhost:${port}`, `wallet.example:${port}`];
  expect(await sendCommand({ host, origin: `http://${host}` })).toMatchObject({ status: 200 });
  expect(await sendCommand({ host, origin: "https://evil.example" })).toMatchObject({
    status: 403,
  });
  // Browsers send the origin "null" for pages without a usable origin, such as sandboxed frames.
  expect(await sendCommand({ host, origin: "null" })).toMatchObject({ status: 403 });
  // Host and origin agree here, so comparing them isn't enough. The call is refused because the
  // host isn't a name of this machine.
  expect(await sendCommand({ host: foreign, origin: `http://${foreign}` })).toMatchObject({
    status: 403,
  });

  const { status, text } = await sendCommand({ host });
  expect(status).toBe(200);
  // Proves that the wallet's request is in the list, so that the keys are absent below because
  // they were redacted, not because the call is missing.
  expect(text).toContain("privacyLevel");
  expect(text).not.toMatch(/abandon|5eed/);
});

test("the links on the front page lead to existing pages", async () => {
  const text = await (await get("/net/")).text();
  const links = [...text.matchAll(/href="([^"]+)"/g)].map(([, link = ""]) => link);
  expect(links.length).toBeGreaterThan(8);
  // "/" belongs to the wallet's app, and this network was started without one.
  for (const link of links.filter((one) => one !== "/")) {
    const answer = await fetch(new URL(link, network.origin));
    expect([link, answer.status]).toEqual([link, 200]);
    expect(await answer.text()).toContain("<h1>");
  }
});

test("the outside world's port has no wallet and no commands, but planned faults apply there, and calls are listed", async () => {
  const port = Number(new URL(process.env.EXPO_PUBLIC_LOCAL_NETWORK ?? "").port);
  await network.close();
  // A fixed port is needed here, because only then is the outside port the next number. With 0,
  // each server gets a free port of its own.
  network = await startLocalNetwork({ port });
  expect(network.outsideOrigin).toBe(`http://localhost:${port + 1}`);
  const outside = (where: string, options?: RequestInit) =>
    fetch(network.outsideOrigin + where, options);
  expect((await outside("/")).status).toBe(404);
  expect((await outside("/net/_control/calls")).status).toBe(404);

  // This request is redirected there, and the wallet's pages may read the response.
  const front = await get("/net/main/explorer");
  expect(front.url).toBe(`${network.outsideOrigin}/net/main/explorer`);
  expect(front.headers.get("access-control-allow-origin")).toBe(network.origin);
  // The preflight request is answered before any route is looked up, and it names back the headers
  // that were asked for.
  const asked = await outside("/net/main/explorer", {
    method: "OPTIONS",
    headers: { "access-control-request-headers": "x-own" },
  });
  expect(asked.headers.get("access-control-allow-headers")).toBe("x-own");

  network.control.next({ path: "/net/main/explorer", status: 503 });
  expect((await outside("/net/main/explorer")).status).toBe(503);
  // In order: the redirect from the wallet's port, the page on the outside port, and the planned
  // fault. The OPTIONS request isn't recorded.
  expect(network.control.calls({ path: "/net/main/explorer" })).toMatchObject([
    { status: 302 },
    { status: 200 },
    { status: 503 },
  ]);
});

test("state survives a restart, and a copy of a damaged file is kept", async () => {
  const state = newFolder();
  // Closing comes first, so that the old network has ended before the new one reads the same
  // folder.
  const restart = async () => {
    await network.close();
    network = await startLocalNetwork({ state });
    return (await get(ANNOUNCEMENTS)).json();
  };
  await restart();
  const shown = [{ id: "a", message: "Hello", display_frequency: "every_open" as const }];
  network.control.announcements.show(shown);
  expect(await restart()).toEqual({ announcements: shown });

  // JSON that breaks off in the middle, as after an interrupted write. The network must start with
  // no announcements instead of failing.
  writeFileSync(path.join(state, "announcements.json"), '[{"id":');
  jest.spyOn(console, "error").mockImplementationOnce(() => undefined);
  expect(await restart()).toEqual({ announcements: [] });
  expect(readFileSync(path.join(state, "announcements.json.damaged"), "utf8")).toBe('[{"id":');
});

test("the app's files are compressed and cached, unknown paths return its page, and missing files return status 404", async () => {
  const folder = newFolder();
  const part = `index-${"0a".repeat(16)}.js`;
  writeFileSync(path.join(folder, "index.html"), "<title>Wallet</title>");
  writeFileSync(path.join(folder, part), "let a;".repeat(500));
  await network.close();
  network = await startLocalNetwork({ app: builtApp(folder) });
  // An open page must still get its files while the next build replaces them.
  rmSync(path.join(folder, part));

  // Although gzip is named first, the server must choose Brotli.
  const script = await get(`/${part}`, { "accept-encoding": "gzip, br" });
  expect(script.headers.get("content-encoding")).toBe("br");
  expect(script.headers.get("cache-control")).toContain("immutable");
  // `fetch` has already decompressed the body, so this compares the original text, whose file is
  // gone from the folder by now.
  expect(await script.text()).toBe("let a;".repeat(500));
  const start = await get("/send/confirm?asset=kelv");
  // The page may be stored but must be checked again before use, so a browser finds the script
  // names of a new build.
  expect(start.headers.get("cache-control")).toBe("no-cache");
  expect(await start.text()).toContain("Wallet");
  expect((await get("/index-gone.js")).status).toBe(404);
  expect((await get("/../package.json")).status).toBe(404);
  // Paths under /net/ don't fall back to the app's page, so a wrong service address shows up as an
  // error.
  expect((await get("/net/main/unknown")).status).toBe(404);
});
