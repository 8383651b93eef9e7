// The other assets of somebody with a long past: what is stored shows at once, and 5,000 transfers scroll.
import type { Page } from "playwright-core";
import { deviceWith, savedAccount, userStorage } from "../../e2e/savedState";
import { PHONE } from "../../e2e/scene";
import { startLocalNetwork } from "../../localnet/network";
import type { Bench } from "./figure";
import { type Scrolled, SCROLL } from "./scroll";

const ROWS = 5000;

/** From the press on the tab to the first picture with a balance; no chain has been asked by then. */
const PRESS_TAB = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll("[role=tab]")].find((one) => one.textContent === "Other Assets");
  const start = performance.now();
  tab.click();
  const look = () => {
    const row = document.querySelector("[aria-label^='ETH, ']");
    if (row?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(look);
  };
  look();
})`;

export const bench: Bench = async ({ browser, app }) => {
  const network = await startLocalNetwork({ app });
  const account = await savedAccount({ network }, "Ada");
  const context = await browser.newContext({ baseURL: network.origin, viewport: PHONE });
  const load = async (path = "/"): Promise<Page> => {
    const opened = await context.newPage();
    await opened.goto(path);
    return opened;
  };
  const page = await deviceWith({ context, load }, { "user-storage": userStorage([account]) });
  const tab = page.getByRole("tab", { name: "Other Assets" });
  await page.goto("/");
  await tab.click();
  await page.getByRole("button", { name: /^ETH, \$3/ }).waitFor();
  const [asked] = network.control.calls({ method: "eth_getBalance", path: "/main/ethereum" });
  const [of] = (asked!.body as { params: [string] }).params;
  await network.control.evmNodes.past({ of, transfers: ROWS });

  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);
  const press = await page.evaluate<number>(PRESS_TAB);
  await page.getByRole("button", { name: /TXID/ }).first().waitFor();
  const { loading, scrolling } = await page.evaluate<Scrolled>(SCROLL);
  await context.close();
  await network.close();
  return [
    {
      name: "Opening the tab of the other assets, until its stored balances show",
      value: `${press.toFixed(0)} ms`,
      goal: "at most 100 ms",
    },
    {
      name: `Scrolling ${ROWS} transfers: the longest pause while pages load, and after`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
