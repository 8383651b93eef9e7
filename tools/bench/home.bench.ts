// The wallet of somebody with a long past: 10,000 transactions on the home screen.
import type { Page } from "playwright-core";
import { deviceWith, savedAccount, userStorage } from "../../e2e/savedState";
import { PHONE } from "../../e2e/scene";
import { startLocalNetwork } from "../../localnet/network";
import { type Bench, median } from "./figure";

const ROWS = 10_000;
const PRESSES = 7;

/** Runs to the end of the list, page after page, and up and down in it; gives the longest time without a frame. */
const SCROLL = `(async () => {
  const list = [...document.querySelectorAll("div")].find((box) =>
    box.scrollHeight > box.clientHeight + 1000 && getComputedStyle(box).overflowY !== "hidden");
  const frame = () => new Promise(requestAnimationFrame);
  let longest = 0;
  let last = await frame();
  const next = async () => {
    const now = await frame();
    longest = Math.max(longest, now - last);
    last = now;
  };
  let end = 0;
  for (let still = 0; still < 60; ) {
    still = list.scrollHeight === end ? still + 1 : 0;
    end = list.scrollHeight;
    list.scrollTop += 2000;
    await next();
  }
  const loading = longest;
  longest = 0;
  for (let top = end; top > 0; top -= 2000) {
    list.scrollTop = top;
    await next();
  }
  return { loading, scrolling: longest, end };
})()`;

/** From the press to the first picture with the form. */
const PRESS_SEND = `new Promise((resolve) => {
  const button = [...document.querySelectorAll("button")].find((one) => one.textContent === "Send");
  const start = performance.now();
  button.click();
  const look = () => {
    const field = document.querySelector("[aria-label='Amount of KELV']");
    if (field?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(look);
  };
  look();
})`;

export const bench: Bench = async ({ browser, app }) => {
  const network = await startLocalNetwork({ app });
  const account = await savedAccount({ network }, "Ada");
  network.control.mainChain.seed({
    to: account.shortAddress,
    amount: "1200000",
    transactions: ROWS / 2,
    passedOn: true,
  });
  const context = await browser.newContext({ baseURL: network.origin, viewport: PHONE });
  const load = async (path = "/"): Promise<Page> => {
    const opened = await context.newPage();
    await opened.goto(path);
    return opened;
  };
  const page = await deviceWith({ context, load }, { "user-storage": userStorage([account]) });
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);

  const presses: number[] = [];
  for (let press = 0; press < PRESSES; press += 1) {
    presses.push(await page.evaluate<number>(PRESS_SEND));
    await page.goBack();
    await page.waitForTimeout(500);
  }
  const { loading, scrolling } = await page.evaluate<{ loading: number; scrolling: number }>(
    SCROLL,
  );
  await context.close();
  await network.close();
  return [
    {
      name: "Opening the send form from the home",
      value: `${presses[0]?.toFixed(0)} ms at first, then ${median(presses).toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: `Scrolling ${ROWS} transactions: the longest pause while pages load, and after`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
