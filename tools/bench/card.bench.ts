// The card tab: how soon it shows when its data is in memory, and scrolling through a long history.
import { openCards } from "../../e2e/cardHolder";
import { openScene } from "../../e2e/scene";
import { type Bench, median } from "./measurement";
import { SCROLL_SCRIPT, type ScrollTimes } from "./scroll";

const ROUNDS = 7;
const TRANSACTIONS = 1000;

/** From pressing the tab to the first frame with the card's balance. */
const OPEN_TAB_SCRIPT = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll('[role="tab"]')].find((one) => one.textContent === "Card");
  const start = performance.now();
  tab.click();
  const check = () => {
    const balance = [...document.querySelectorAll("div")].find((one) => one.textContent === "$30.00");
    if (balance?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async ({ browser, app }) => {
  const scene = await openScene({ browser, app });
  const email = "ada@example.org";
  const page = await openCards(scene, { email, cards: [{ balance: "30.00" }] });
  scene.network.control.card.past({ email, transactions: TRANSACTIONS });
  await page.getByText("$30.00").waitFor();
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.getByRole("tab", { name: "Norvane" }).click();
    await page.waitForTimeout(500);
    openings.push(await page.evaluate<number>(OPEN_TAB_SCRIPT));
  }
  await page.getByText("Shop 1", { exact: true }).waitFor();
  const { loading, scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await scene.close();
  return [
    {
      name: "Opening the card tab with its data in memory",
      value: `${median(openings).toFixed(0)} ms`,
      goal: "below 100 ms",
    },
    {
      name: `Longest time without a frame while ${TRANSACTIONS} card transactions load, and while they scroll`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
