// The wallet on a phone whose processor is four times slower than this machine's: how long a press takes to show an
// effect, and whether the home screen is ready when the splash ends.
import type { Page } from "playwright-core";
import { waitForWallets } from "../../e2e/savedState";
import { press, tapOrClick, typeInto } from "../../e2e/user";
import { createTestWallet } from "../../localnet/testWallet";
import type { Bench, Measurement } from "./measurement";
import { type PressTime, timePress, watchPresses } from "./pressTimes";
import { TABS } from "./tabs";
import { openSavedWallet } from "./openSavedWallet";

/** The slowdown that Lighthouse uses for phones. */
const CPU_SLOWDOWN = 4;
const ROWS = 10_000;
const PAUSE_MS = 1000;
const SPLASH_MS = 4500;

/** Records when the splash is due to end, and when the home screen is ready. */
const WATCH_START_SCRIPT = `
  const setTimer = window.setTimeout;
  window.setTimeout = (run, ms, ...rest) => {
    if (ms === ${SPLASH_MS}) window.splashEnd ??= performance.now() + ms;
    return setTimer(run, ms, ...rest);
  };
  window.homeReady = new Promise((resolve) => {
    const check = () => {
      const isReady = document.querySelector("[role=tab]")?.checkVisibility() &&
        document.getElementById("root").textContent.includes("Receive");
      requestAnimationFrame(isReady ? resolve : check);
    };
    check();
  });`;

async function timeStart(page: Page): Promise<string> {
  await page.goto("/");
  const [home, late] = await page.evaluate<[number, number]>(
    "homeReady.then((now) => [now, now - splashEnd])",
  );
  return `${(home / 1000).toFixed(1)} s, ${late.toFixed(0)} ms after the splash`;
}

const formatTime = ({ paint, content }: PressTime) =>
  `${paint ? paint.toFixed(0) : "below 16"} ms (content after ${content.toFixed(0)} ms)`;

async function timeTabs(page: Page): Promise<string> {
  const times: string[] = [];
  for (const [tab, text] of Object.entries(TABS)) {
    times.push(
      `${tab} ${formatTime(await timePress(page, () => tapOrClick(page.getByRole("tab", { name: tab })), text))}`,
    );
    await page.waitForTimeout(PAUSE_MS);
  }
  return times.join(", ");
}

/** Times other presses, up to the final confirmation of a payment. */
async function timeSteps(page: Page, recipient: string): Promise<string> {
  const times: string[] = [];
  const time = async (name: string, text: string, act = () => press(page, name)) => {
    times.push(`"${name}" ${formatTime(await timePress(page, act, text))}`);
    await page.waitForTimeout(PAUSE_MS);
  };
  await time("Settings", "Delete Account");
  await time("Back", TABS.Norvane);
  await time("Buy/Swap", "You pay");
  await time("Back", TABS.Norvane);
  await time("Send", "Paste");
  await typeInto(page.getByLabel("Recipient's address"), recipient);
  await typeInto(page.getByLabel("Amount of KELV"), "1");
  await page.waitForTimeout(PAUSE_MS);
  await time("a key press in a field", "", () => page.keyboard.press("2"));
  await time("Send", "Continue");
  await time("Continue", "Confirm");
  return times.join(", ");
}

async function timePhone(
  stage: Parameters<Bench>[0],
  who: string,
  rows = 0,
): Promise<Measurement[]> {
  const { network, account, context, page: first, close } = await openSavedWallet(stage);
  const { shortAddress: recipient } = await createTestWallet(network);
  if (rows > 0) {
    network.control.mainChain.seed({
      to: account.shortAddress,
      amount: "1200000",
      transactions: rows / 2,
      passedOn: true,
    });
  }
  // The first start creates the wallets on the other chains, and visiting the tabs loads their balances.
  await first.goto("/");
  await waitForWallets(first, account.name);
  if (rows > 0) {
    for (const tab of Object.keys(TABS)) {
      await tapOrClick(first.getByRole("tab", { name: tab }));
      await first.waitForTimeout(2 * PAUSE_MS);
    }
  }
  await first.close();

  const page = await context.newPage();
  await page.addInitScript(WATCH_START_SCRIPT);
  await watchPresses(page);
  const inspector = await context.newCDPSession(page);
  await inspector.send("Emulation.setCPUThrottlingRate", { rate: CPU_SLOWDOWN });
  const start = await timeStart(page);
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(3 * PAUSE_MS);
  const firstPresses = await timeTabs(page);
  const laterPresses = await timeTabs(page);
  const steps = await timeSteps(page, recipient);
  await close();
  return [
    {
      name: `${who}: until the home screen is ready`,
      value: start,
      goal: "at most 200 ms after the splash",
    },
    { name: `${who}: first press on each tab`, value: firstPresses, goal: "at most 300 ms" },
    { name: `${who}: second press on each tab`, value: laterPresses, goal: "at most 200 ms" },
    { name: `${who}: other presses`, value: steps, goal: "at most 200 ms" },
  ];
}

export const bench: Bench = async (stage) => [
  ...(await timePhone(stage, "A new account")),
  ...(await timePhone(stage, `An account with ${ROWS} transactions`, ROWS)),
];
