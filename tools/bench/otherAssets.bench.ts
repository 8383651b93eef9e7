// The other assets of an account with a long history: how soon stored balances show, and scrolling through 5,000
// transfers.
import type { Bench } from "./measurement";
import { type ScrollTimes, SCROLL_SCRIPT } from "./scroll";
import { openSavedWallet } from "./openSavedWallet";

/**
 * The number of past transfers given to the account, and the number printed in the result.
 */
const ROWS = 5000;

/** From pressing the tab to the first frame with a balance, which comes from storage. */
const PRESS_TAB_SCRIPT = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll("[role=tab]")].find((one) => one.textContent === "Other Assets");
  const start = performance.now();
  tab.click();
  const check = () => {
    const row = document.querySelector("[aria-label^='ETH, ']");
    if (row?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async (stage) => {
  const { network, page, close } = await openSavedWallet(stage);
  // A locator looks its element up at each use, so this one still works after the page has been
  // loaded again.
  const tab = page.getByRole("tab", { name: "Other Assets" });
  await page.goto("/");
  // The first visit does two jobs: it fetches the balance that the timed press later expects to
  // find stored, and it makes the request that reveals the account's address on this chain.
  await tab.click();
  await page.getByRole("button", { name: /^ETH, \$3/ }).waitFor();
  const [balanceCall] = network.control.calls({ method: "eth_getBalance", path: "/main/ethereum" });
  // The first parameter of `eth_getBalance` is the address asked about. The transfers have to be
  // added for exactly this address.
  const [of] = (balanceCall!.body as { params: [string] }).params;
  await network.control.evmNodes.past({ of, transfers: ROWS });

  // Starts the app afresh, so nothing from the first visit is left in memory when the tab is
  // pressed.
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);
  const press = await page.evaluate<number>(PRESS_TAB_SCRIPT);
  // The press only waits for a balance. The scroll script needs a list that already overflows by
  // more than 1000 pixels, so the first transfer has to show before it runs.
  await page.getByRole("button", { name: /TXID/ }).first().waitFor();
  const { loading, scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await close();
  return [
    {
      name: 'Opening the "Other Assets" tab, until its stored balances show',
      value: `${press.toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: `Longest time without a frame while ${ROWS} transfers load, and while they scroll`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
