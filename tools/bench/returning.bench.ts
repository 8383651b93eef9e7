// Startup for a returning user: five accounts with all their wallets, a passcode, nothing in progress, and the app's
// files in the browser's cache.
import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import type { Browser } from "playwright-core";
import { pageWithStorage, lockedStorage, savedAccount, waitForWallets } from "../../e2e/savedState";
import { PHONE } from "../../e2e/scene";
import type { AppServer } from "../../localnet/app";
import { startLocalNetwork } from "../../localnet/network";
import { WEB_APP } from "../appBuild";
import { gzipSize } from "../startSize";
import { type Bench, median } from "./measurement";
import { baselineApp, timeStart } from "./timeStart";

const ROUNDS = 11;
const NAMES = ["Ada", "Bo", "Cleo", "Dan", "Eve"];

/** The other tabs, by the names of their files. */
const OTHER_TABS = ["Vexa", "OtherAssetsWithSwaps", "TradeAndEarn", "Mining", "BrelCardScreen"];
/** Strings that only this code contains. "secp256k1" is the elliptic curve that most of the other chains use. */
const OTHER_LIBRARIES = {
  "a library of another chain": "secp256k1",
  "the WalletConnect kit": "relay.walletconnect.",
};

async function openContext(browser: Browser, app: AppServer) {
  const network = await startLocalNetwork({ app });
  const context = await browser.newContext({ viewport: PHONE, baseURL: network.origin });
  const load = async (path = "/") => {
    const page = await context.newPage();
    await page.goto(path);
    return page;
  };
  return { network, context, load };
}

/** What these scripts contain that the home screen doesn't need. */
function unneededCodeIn(scripts: string[]): string[] {
  const isChunkOf = (tab: string) => (file: string) => path.basename(file).startsWith(`${tab}-`);
  const built = readdirSync(`${WEB_APP}/_expo/static/js/web`);
  const sources = built.map((file) =>
    readFileSync(`${WEB_APP}/_expo/static/js/web/${file}`, "utf8"),
  );
  const missing = [
    ...OTHER_TABS.filter((tab) => !built.some(isChunkOf(tab))),
    ...Object.values(OTHER_LIBRARIES).filter(
      (text) => !sources.some((code) => code.includes(text)),
    ),
  ];
  if (missing.length > 0) throw new Error(`The app no longer contains ${missing.join(", ")}.`);

  const code = scripts.map((file) => readFileSync(WEB_APP + file, "utf8")).join("\n");
  return [
    ...OTHER_TABS.filter((tab) => scripts.some(isChunkOf(tab))).map((tab) => `the tab ${tab}`),
    ...Object.entries(OTHER_LIBRARIES).flatMap(([name, text]) => (code.includes(text) ? name : [])),
  ];
}

export const bench: Bench = async ({ browser, app }) => {
  const baseline = await openContext(browser, await baselineApp());
  const wallet = await openContext(browser, app);
  const accounts = [];
  for (const name of NAMES) accounts.push(await savedAccount(wallet, name));
  // An account only gets its wallets on the other chains once it's the current one.
  for (const account of accounts) {
    const others = accounts.filter((one) => one !== account);
    const page = await pageWithStorage(wallet, lockedStorage([account, ...others]));
    await page.goto("/");
    await waitForWallets(page, account.name);
    await page.close();
  }

  const times: Record<"baseline" | "app", number[]> = { baseline: [], app: [] };
  const start = async ({ context }: typeof wallet, text: string) => {
    const page = await context.newPage();
    const ms = await timeStart(page, text);
    await page.close();
    return ms;
  };
  for (let round = 0; round < ROUNDS; round += 1) {
    times.baseline.push(await start(baseline, "Ready"));
    times.app.push(await start(wallet, "Enter passcode to continue"));
  }

  const page = await wallet.context.newPage();
  // The home screen is behind the lock, and the splash stays as long as it does for users.
  const homeAfter = await timeStart(page, "Receive", { holdMs: 4500, isCovered: true });
  const untilHome = await page.evaluate(
    (ms) =>
      (performance.getEntriesByType("resource") as PerformanceResourceTiming[])
        .filter(({ name, responseEnd }) => name.endsWith(".js") && responseEnd <= ms)
        .map(({ name }) => new URL(name).pathname),
    homeAfter,
  );
  await baseline.context.close();
  await wallet.context.close();
  await Promise.all([baseline, wallet].map(({ network }) => network.close()));

  const [baselineMs, appMs] = [median(times.baseline), median(times.app)];
  const unneededCode = unneededCodeIn(untilHome);
  return [
    {
      name: "Start for a returning user with five accounts, until the lock screen shows",
      value: `${appMs.toFixed(0)} ms, ${(appMs / baselineMs).toFixed(2)} times the minimal app's ${baselineMs.toFixed(0)} ms`,
      goal: "at most 1.5 times",
    },
    {
      name: "JavaScript loaded before the home screen shows",
      value: `${gzipSize(untilHome).toFixed(0)} KB gzip, with ${unneededCode.join(", ") || "no unneeded code"}`,
      goal: "no library of another chain, no WalletConnect kit, no other tab",
    },
  ];
};
