// The home screen of an account with 10,000 transactions.
import { type Bench, median } from "./measurement";
import { type ScrollTimes, SCROLL_SCRIPT } from "./scroll";
import { openSavedWallet } from "./openSavedWallet";

const ROWS = 10_000;
const PRESSES = 7;

/** From pressing the button to the first frame with the form. */
const PRESS_SEND_SCRIPT = `new Promise((resolve) => {
  const button = [...document.querySelectorAll("button")].find((one) => one.textContent === "Send");
  const start = performance.now();
  button.click();
  const check = () => {
    const field = document.querySelector("[aria-label='Amount of KELV']");
    if (field?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async (stage) => {
  const { network, account, page, close } = await openSavedWallet(stage);
  network.control.mainChain.seed({
    to: account.shortAddress,
    amount: "1200000",
    transactions: ROWS / 2,
    passedOn: true,
  });
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);

  const presses: number[] = [];
  for (let press = 0; press < PRESSES; press += 1) {
    presses.push(await page.evaluate<number>(PRESS_SEND_SCRIPT));
    await page.goBack();
    await page.waitForTimeout(500);
  }
  const { loading, scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await close();
  return [
    {
      name: "Opening the send form from the home screen",
      value: `${presses[0]?.toFixed(0)} ms at first, then ${median(presses).toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: `Longest time without a frame while ${ROWS} transactions load, and while they scroll`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
