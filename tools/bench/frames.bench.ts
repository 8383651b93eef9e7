// Whether the screen keeps up with the user's finger: scrolling a list of 10,000 rows, and dragging a sheet that
// contains one.
import type { Page } from "playwright-core";
import { PHONE } from "../../e2e/scene";
import { startLocalNetwork } from "../../localnet/network";
import { type Bench, median } from "./measurement";

const ROUNDS = 5;
/** In points per second: faster than anyone reads, slower than a fling. */
const SPEED = 4000;

/**
 * From `frames.begin()` to `frames.end()`, records every frame, and the longest time from a press to the next frame.
 */
const WATCH_FRAMES_SCRIPT = `
  window.frames = {
    begin() {
      const times = (this.times = []);
      const record = (time) => {
        times.push(time);
        this.next = requestAnimationFrame(record);
      };
      this.next = requestAnimationFrame(record);
      this.press = 0;
      new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) this.press = Math.max(this.press, duration);
      }).observe({ type: "event", durationThreshold: 16 });
    },
    end() {
      cancelAnimationFrame(this.next);
      const gaps = this.times.slice(1).map((time, index) => time - this.times[index]);
      const total = gaps.reduce((sum, gap) => sum + gap, 0);
      return { perSecond: (1000 * gaps.length) / total, longest: Math.max(...gaps), press: this.press };
    },
  };`;

const SCROLL_SCRIPT = `new Promise((resolve) => {
  const list = document.querySelector("[data-testid=long-list]");
  const start = performance.now();
  const step = (time) => {
    list.scrollTop = ((time - start) * ${SPEED}) / 1000;
    if (time - start < 2000) requestAnimationFrame(step);
    else resolve();
  };
  requestAnimationFrame(step);
})`;

type Frames = { perSecond: number; longest: number; press: number };

async function measure(page: Page, act: () => Promise<unknown>): Promise<Frames> {
  await page.waitForTimeout(500);
  await page.evaluate("frames.begin()");
  await act();
  return page.evaluate("frames.end()");
}

async function openAndPullSheet(page: Page) {
  await page.getByRole("button", { name: "List", exact: true }).click();
  await page.waitForTimeout(800);
  const title = await page.getByText("Choose a payment").boundingBox();
  const y = title?.y ?? 0;
  await page.mouse.move(PHONE.width / 2, y);
  await page.mouse.down();
  for (const to of [y + 400, y, y + 400, y]) {
    await page.mouse.move(PHONE.width / 2, to, { steps: 20 });
  }
  await page.mouse.up();
  await page.keyboard.press("Escape");
  await page.getByTestId("bottom-sheet-overlay").waitFor({ state: "detached" });
}

export const bench: Bench = async ({ browser, app }) => {
  const network = await startLocalNetwork({ app });
  const sheets: Frames[] = [];
  const lists: Frames[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const page = await browser.newPage({ viewport: PHONE });
    await page.addInitScript(WATCH_FRAMES_SCRIPT);
    await page.goto(`${network.origin}/gallery/sheets`);
    await page.getByRole("button", { name: "List", exact: true }).waitFor();
    sheets.push(await measure(page, () => openAndPullSheet(page)));
    await page.goto(`${network.origin}/gallery/list`);
    await page.getByTestId("long-list").waitFor();
    lists.push(await measure(page, () => page.evaluate(SCROLL_SCRIPT)));
    await page.close();
  }
  await network.close();
  const formatMedian = (rounds: Frames[], metric: keyof Frames) =>
    median(rounds.map((round) => round[metric])).toFixed(0);
  const formatFrames = (rounds: Frames[]) =>
    `${formatMedian(rounds, "perSecond")} frames per second, the longest ${formatMedian(rounds, "longest")} ms`;
  return [
    {
      name: "Opening, dragging, and closing a sheet of 10,000 rows",
      value: formatFrames(sheets),
      goal: "60 frames per second",
    },
    {
      name: "From a press to the next frame",
      value: `${formatMedian(sheets, "press")} ms`,
      goal: "at most 100 ms",
    },
    { name: "Scrolling 10,000 rows", value: formatFrames(lists), goal: "60 frames per second" },
  ];
};
