// The whole wallet as a returning user experiences it: how soon each tab responds, what the wallet requests from its
// services while it's idle, and whether its memory grows.
import type { BrowserContext, Page, Request } from "playwright-core";
import { waitForWallets } from "../../e2e/savedState";
import { type Bench, median } from "./measurement";
import { TABS } from "./tabs";
import { openSavedWallet } from "./openSavedWallet";

const STARTS = 3;
const LATER_PRESSES = 3;
const VISITS = 20;
const MINUTE_MS = 60_000;

/** From pressing the tab to the first frame with the text. */
const pressTabScript = ([tab, text]: [string, string]) => `new Promise((resolve) => {
  const [name, text] = ${JSON.stringify([tab, text])};
  const tab = [...document.querySelectorAll("[role=tab]")].find((one) => one.textContent === name);
  const start = performance.now();
  tab.click();
  const isShown = () => {
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const { data, parentElement } = texts.currentNode;
      if (data === text && parentElement.checkVisibility()) return true;
    }
    return false;
  };
  const check = () => {
    if (isShown()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

async function pressAll(page: Page, pauseMs: number): Promise<Record<string, number>> {
  const times: Record<string, number> = {};
  for (const tab of Object.entries(TABS)) {
    times[tab[0]] = await page.evaluate<number>(pressTabScript(tab));
    await page.waitForTimeout(pauseMs);
  }
  return times;
}

async function openHome(page: Page): Promise<void> {
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.getByRole("tab", { name: "Card" }).waitFor();
  await page.waitForTimeout(2000);
}

async function timePresses(page: Page) {
  const first: Record<string, number>[] = [];
  const later: Record<string, number>[] = [];
  for (let start = 0; start < STARTS; start += 1) {
    await openHome(page);
    first.push(await pressAll(page, 500));
    for (let round = 0; round < LATER_PRESSES; round += 1) later.push(await pressAll(page, 500));
  }
  const formatTimes = (rounds: Record<string, number>[]) =>
    Object.keys(TABS)
      .map((tab) => `${tab} ${median(rounds.map((round) => round[tab]!)).toFixed(0)} ms`)
      .join(", ");
  return { first: formatTimes(first), later: formatTimes(later) };
}

function nameOf(request: Request): string {
  const path = new URL(request.url()).pathname.replace(/^\/net\/(main\/)?/, "");
  const call = /"method":"(\w+)"/.exec(request.postData() ?? "")?.[1];
  return call ? `${path} ${call}` : path;
}

/** What the page requests within a minute. */
async function requestsIn(context: BrowserContext, page: Page): Promise<string> {
  const counts = new Map<string, number>();
  const countRequest = (request: Request) => {
    const name = nameOf(request);
    counts.set(name, (counts.get(name) ?? 0) + 1);
  };
  context.on("request", countRequest);
  await page.waitForTimeout(MINUTE_MS);
  context.off("request", countRequest);
  const list = [...counts].map(([name, count]) => `${count} ${name}`);
  const total = [...counts.values()].reduce((sum, count) => sum + count, 0);
  return [total, list.join(", ")].filter(Boolean).join(": ");
}

const hide = (page: Page) =>
  page.evaluate(() => {
    Object.defineProperty(document, "visibilityState", { value: "hidden" });
    document.dispatchEvent(new Event("visibilitychange"));
  });

/** How much memory the page's own data takes after garbage collection, in MB. */
async function memoryOf(context: BrowserContext, page: Page): Promise<number> {
  const inspector = await context.newCDPSession(page);
  await page.waitForTimeout(3000);
  await inspector.send("HeapProfiler.collectGarbage");
  await inspector.send("HeapProfiler.collectGarbage");
  const { usedSize } = await inspector.send("Runtime.getHeapUsage");
  await inspector.detach();
  return usedSize / 1e6;
}

export const bench: Bench = async (stage) => {
  const { account, context, page, close } = await openSavedWallet(stage);
  // The first visits create the wallets on the other chains and load their balances.
  await openHome(page);
  await waitForWallets(page, account.name);
  await pressAll(page, 3000);
  const presses = await timePresses(page);

  await openHome(page);
  await pressAll(page, 1500);
  const before = await memoryOf(context, page);
  for (let visit = 1; visit < VISITS; visit += 1) await pressAll(page, 200);
  const after = await memoryOf(context, page);

  await openHome(page);
  await page.waitForTimeout(10_000);
  const idle = await requestsIn(context, page);
  await hide(page);
  await page.waitForTimeout(1000);
  const hidden = await requestsIn(context, page);
  await close();
  return [
    {
      name: "First press on each tab, until its screen shows",
      value: presses.first,
      goal: "at most 300 ms",
    },
    { name: "Later presses on each tab", value: presses.later, goal: "at most 100 ms" },
    { name: "Requests per minute on the idle home screen", value: idle },
    { name: "Requests per minute with the page hidden", value: hidden },
    {
      name: `Memory after ${VISITS} visits to each tab, compared with the first visit`,
      value: `${(after / before).toFixed(2)} times (${after.toFixed(1)} MB)`,
      goal: "at most 1.2 times",
    },
  ];
};
