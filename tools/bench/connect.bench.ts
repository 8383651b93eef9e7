// Connecting to DApps: what it costs users who don't use any, and how soon a request shows.
import type { Page } from "playwright-core";
import { pageWithStorage, savedAccount, userStorage } from "../../e2e/savedState";
import { passSplash, PHONE } from "../../e2e/scene";
import { startLocalNetwork } from "../../localnet/network";
import { type Bench, median } from "./measurement";

const ROUNDS = 7;
/** A string that only the WalletConnect kit contains. */
const KIT_MARKER = "_walletConnectCore_";

/** From now to the first frame with the request's card. */
const CARD_SHOWN_SCRIPT = `new Promise((resolve) => {
  const check = () => {
    const card = [...document.querySelectorAll("[role=dialog]")].some((one) => one.textContent.includes("Sign a message"));
    if (card) requestAnimationFrame(resolve);
    else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async ({ browser, app }) => {
  const network = await startLocalNetwork({ app });
  const account = await savedAccount({ network }, "Ada");
  const context = await browser.newContext({ baseURL: network.origin, viewport: PHONE });
  await context.clock.install();
  const load = async (path = "/"): Promise<Page> => {
    const opened = await context.newPage();
    await opened.goto(path);
    return opened;
  };
  const wallet = await pageWithStorage(
    { context, load },
    { "user-storage": userStorage([account]) },
  );
  const scripts: Promise<string>[] = [];
  wallet.on("response", (response) => {
    if (response.url().endsWith(".js")) scripts.push(response.text());
  });
  await wallet.goto("/");
  await passSplash(wallet);
  await wallet.getByText("TXID").first().waitFor();
  await wallet.waitForTimeout(5000);
  const kitScripts = (await Promise.all(scripts)).filter((script) => script.includes(KIT_MARKER));

  await wallet.goto("/walletConnect");
  await passSplash(wallet);
  const dapp = await context.newPage();
  await dapp.goto(`${network.outsideOrigin}/net/dapp`);
  await dapp.getByRole("button", { name: "Connect a wallet" }).click();
  await dapp.waitForFunction(() => document.querySelector<HTMLTextAreaElement>("#link")?.value);
  const { hash } = new URL(await dapp.locator("#link").inputValue());
  await wallet.evaluate((link) => (location.hash = link), hash);
  await wallet.getByRole("button", { name: "Approve" }).click();
  await dapp.getByText("Connected:").waitFor();
  await dapp.getByRole("button", { name: "personal_sign" }).click();

  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const shown = wallet.evaluate(CARD_SHOWN_SCRIPT);
    // Measured here, since the pages' own clocks are fake.
    const requestedAt = performance.now();
    await dapp.evaluate(() => document.getElementById("ask")!.click());
    await shown;
    times.push(performance.now() - requestedAt);
    await wallet.waitForTimeout(500);
    await wallet.keyboard.press("Escape");
    await wallet.getByRole("dialog").waitFor({ state: "detached" });
  }
  await context.close();
  await network.close();
  return [
    {
      name: "Code for DApps that a wallet without a session loads",
      value: `${kitScripts.length} scripts`,
      goal: "none",
    },
    {
      name: "From a DApp's request to its card",
      value: `${median(times).toFixed(0)} ms`,
      goal: "at most 200 ms",
    },
  ];
};
