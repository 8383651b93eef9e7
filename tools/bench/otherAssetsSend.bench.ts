// The other assets' send form: how quickly it opens, and whether it keeps up with typing while the fee is fetched.
import { tapOrClick, typeInto } from "../../e2e/user";
import { type Bench, median } from "./measurement";
import { openSavedWallet } from "./openSavedWallet";

/**
 * Odd, so the median is the fourth of the seven sorted times. The first one is also reported by
 * itself, as the form may open more slowly then.
 */
const PRESSES = 7;
/**
 * Typed one character at a time. Each beginning of it, such as "0." or "0.01", is what the field
 * holds between two presses.
 */
const KEYS = "0.0123456";

/**
 * Takes the visible "Send" button, since hidden ones may be in the document too. The button is
 * found before the clock starts, so the search doesn't count. The promise resolves one frame after
 * the amount field becomes visible.
 */
const PRESS_SEND_SCRIPT = `new Promise((resolve) => {
  const button = [...document.querySelectorAll("button")].find(
    (one) => one.textContent === "Send" && one.checkVisibility());
  const start = performance.now();
  button.click();
  const check = () => {
    const field = document.querySelector("[placeholder='Enter amount']");
    if (field?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

/** The longest time from a key press to the next frame. */
const WATCH_KEYS_SCRIPT = `window.longest = 0;
new PerformanceObserver((list) => {
  for (const { name, duration } of list.getEntries()) {
    if (name.startsWith("key")) window.longest = Math.max(window.longest, duration);
  }
}).observe({ type: "event", durationThreshold: 16 });`;

export const bench: Bench = async (stage) => {
  const { page, close } = await openSavedWallet(stage);
  await page.goto("/");
  await page.getByRole("tab", { name: "Other Assets" }).click();
  await page.getByRole("button", { name: /^ETH, \$/ }).waitFor();
  await page.waitForTimeout(2000);

  const presses: number[] = [];
  for (let press = 0; press < PRESSES; press += 1) {
    presses.push(await page.evaluate<number>(PRESS_SEND_SCRIPT));
    await page.waitForTimeout(300);
    // Closes the form again. With its field still visible, the next measurement would end right
    // after the click.
    await page.goBack();
    await page.waitForTimeout(500);
  }
  // Opens the form once more for the typing part. Its time isn't used.
  await page.evaluate(PRESS_SEND_SCRIPT);
  await page.getByRole("button", { name: "Select Asset..." }).click();
  await page.getByRole("button", { name: "ETH Ethereum" }).click();
  const recipient = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
  await typeInto(page.getByLabel("Recipient's address"), recipient);
  await page.waitForTimeout(1000);
  // Gives the field the focus, because `keyboard.type` sends its keys to whatever element has it.
  await tapOrClick(page.getByLabel("Amount of ETH"));
  // Has to run before the typing: the observer doesn't ask for buffered events, so it would miss
  // earlier presses.
  await page.evaluate(WATCH_KEYS_SCRIPT);
  // The delay spreads the nine presses over almost two seconds, so each gets frames of its own.
  await page.keyboard.type(KEYS, { delay: 200 });
  // The browser reports an event's duration only after the frame that follows it, so the last
  // press needs this time to be counted.
  await page.waitForTimeout(500);
  // Stays 0 if no press reached the observer's threshold of 16 ms. The result then says "below 16
  // ms" instead of a number.
  const longest = await page.evaluate<number>("window.longest");
  await close();
  return [
    {
      name: "Opening the send form of the other assets",
      value: `${presses[0]?.toFixed(0)} ms at first, then ${median(presses).toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: "A key press in its amount field while the fee is fetched",
      value: longest ? `${longest.toFixed(0)} ms at most` : "below 16 ms",
      goal: "at most 50 ms",
    },
  ];
};
