// Opening the trade screen, and typing in its swap form.
import { type Bench, median } from "./measurement";
import { otherAmountScript } from "./otherAmountScript";
import { openSavedWallet } from "./openSavedWallet";

const ROUNDS = 7;

/** From pressing "Buy/Swap" to the first frame of the screen, and to the first frame of its form. */
const OPEN_TRADE_SCRIPT = `(async () => {
  const frame = () => new Promise(requestAnimationFrame);
  const find = (text) =>
    [...document.querySelectorAll("h1, div")].find((one) => one.textContent === text && one.checkVisibility());
  const start = performance.now();
  [...document.querySelectorAll("button")].find((one) => one.textContent === "Buy/Swap").click();
  const times = [];
  for (const text of ["Trade", "You pay"]) {
    while (!find(text)) await frame();
    await frame();
    times.push(performance.now() - start);
  }
  return times;
})()`;

export const bench: Bench = async (stage) => {
  const { page, close } = await openSavedWallet(stage);
  await page.goto("/");
  const opened: [number, number][] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.getByRole("button", { name: "Buy/Swap" }).waitFor();
    await page.waitForTimeout(2000);
    opened.push(await page.evaluate<[number, number]>(OPEN_TRADE_SCRIPT));
    if (round < ROUNDS - 1) await page.goBack();
  }
  await page.waitForTimeout(3000);
  const digits = await page.evaluate<number[]>(otherAmountScript(0));
  await close();
  const formatTimes = (values: number[]) =>
    `${values[0]?.toFixed(0)} ms at first, then ${median(values).toFixed(0)} ms`;
  return [
    {
      name: "From a press to the trade screen",
      value: formatTimes(opened.map(([screen]) => screen)),
      goal: "below 100 ms",
    },
    {
      name: "From a press to the swap form",
      value: formatTimes(opened.map(([, form]) => form)),
      goal: "below 500 ms",
    },
    {
      name: "From a digit typed into the swap form to the other amount",
      value: formatTimes(digits),
      goal: "at most 50 ms",
    },
  ];
};
