// Trading and earning on the layer-2 chain: how soon the tab shows balances, and how soon a quote shows.
import { typeInto } from "../../e2e/user";
import type { Bench } from "./measurement";
import { openSavedWallet } from "./openSavedWallet";

const NAME = "Zovid & Ivuv";
/** How long the user must stop typing before a quote is requested. */
const DEBOUNCE_MS = 500;

/** From pressing the tab until the welcome gift shows. */
const PRESS_TAB_SCRIPT = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll("[role=tab]")].find((one) => one.textContent === "${NAME}");
  const start = performance.now();
  tab.click();
  const check = () => {
    const found = [...document.querySelectorAll("*")].filter((one) =>
      one.childElementCount === 0 && one.textContent === "1,000" && one.checkVisibility());
    if (found.length > 3) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

/** From now until the route through two pools shows. */
const ROUTE_SHOWN_SCRIPT = `new Promise((resolve) => {
  const start = performance.now();
  const check = () => {
    const isShown = [...document.querySelectorAll("*")].some((one) =>
      one.childElementCount === 0 && one.textContent === "VEXA → DORU → WKELV");
    if (isShown) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async (stage) => {
  const { page, close } = await openSavedWallet(stage);
  // The first visit creates the wallet and starts the chain's node.
  await page.goto("/vexa");
  await page.getByText("TXID").first().waitFor();
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);
  const opening = await page.evaluate<number>(PRESS_TAB_SCRIPT);

  await page.goto("/dappSwap");
  await page.getByRole("button", { name: "To: DORU" }).click();
  await page.getByRole("button", { name: "WKELV" }).click();
  await page.getByText("Balance: 1 VEXA").waitFor();
  await typeInto(page.getByRole("textbox", { name: "From" }), "0.1");
  const quoting = await page.evaluate<number>(ROUTE_SHOWN_SCRIPT);
  await close();
  return [
    {
      name: `First press on "${NAME}", until it shows the balances`,
      value: `${opening.toFixed(0)} ms`,
      goal: "at most 1000 ms",
    },
    {
      name: "A quote over twelve routes, not counting the debounce time",
      value: `${Math.max(0, quoting - DEBOUNCE_MS).toFixed(0)} ms`,
      goal: "at most 300 ms",
    },
  ];
};
