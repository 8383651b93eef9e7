// The layer-2 wallet of an account with a long history.
import type { Bench } from "./measurement";
import { type ScrollTimes, SCROLL_SCRIPT } from "./scroll";
import { openSavedWallet } from "./openSavedWallet";

const ROWS = 2000;

/** From pressing the tab to the first frame with the card and its stored balance. */
const PRESS_TAB_SCRIPT = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll("[role=tab]")].find((one) => one.textContent === "Vexa");
  const start = performance.now();
  tab.click();
  const check = () => {
    const card = [...document.querySelectorAll("*")].find((one) =>
      one.childElementCount === 0 && one.textContent === "1.00" && one.checkVisibility());
    if (card) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async (stage) => {
  const { network, page, close } = await openSavedWallet(stage);
  // The first visit creates the wallet, and its requests show the address.
  await page.goto("/vexa");
  await page.getByText("TXID").first().waitFor();
  const { 0: call } = network.control.calls({ path: "/vexa-explorer/" });
  const address = /0x[0-9a-f]{40}/i.exec(call?.path ?? "")?.[0] ?? "";
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);
  const opening = await page.evaluate<number>(PRESS_TAB_SCRIPT);

  // One in four is an incoming token transfer, which isn't listed as a transaction of the address.
  await network.control.evmNodes.past({
    chain: "vexa",
    of: address,
    transfers: Math.ceil((ROWS * 4) / 3),
  });
  await page.reload();
  const more = page.getByRole("button", { name: "Load More" });
  await more.waitFor();
  while (await more.isVisible()) {
    await more.click();
    await page.getByRole("button", { name: "Loading..." }).waitFor({ state: "detached" });
  }
  const { scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await close();
  return [
    {
      name: "Opening the layer-2 tab, until it shows the stored balance",
      value: `${opening.toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: `Longest time without a frame while ${ROWS} layer-2 transactions scroll`,
      value: `${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
