// On a bad connection, every request fails for a while, although the device still reports that it's connected. Open
// screens must then recover by themselves, and keep everything that the user has typed.
import type { Locator, Page, Request } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { confirm, expectEqual, press, see, typeInto } from "./user";

const OUTAGE_S = 15;
/** Within this time after an outage, every failed request has been retried successfully. */
const RECOVERY_TIMEOUT_S = 20;

/** Advances the page's clock one second at a time, with a short pause after each for the page's requests. */
async function advanceClock(page: Page, seconds: number) {
  for (let second = 0; second < seconds; second += 1) {
    await page.clock.runFor(1000);
    await page.waitForTimeout(100);
  }
}

const abortRequests = (page: Page, shouldAbort: (request: Request) => boolean) =>
  page.route("**", (route) => (shouldAbort(route.request()) ? route.abort() : route.fallback()));
const isApiRequest = (request: Request) => /fetch|xhr/.test(request.resourceType());

/** Runs `fillIn` while no API request gets through. */
async function duringOutage(page: Page, fillIn: () => Promise<void>) {
  await abortRequests(page, isApiRequest);
  await fillIn();
  await advanceClock(page, OUTAGE_S);
  await page.unroute("**");
}

async function waitForRecovery(page: Page, indicator: Locator) {
  for (let second = 0; !(await indicator.isVisible()); second += 1) {
    if (second === RECOVERY_TIMEOUT_S) await indicator.waitFor({ timeout: 1000 });
    await advanceClock(page, 1);
  }
}

/** Sends the form as soon as possible, and checks that it still has what was typed. */
async function send(page: Page, name: string, field: Locator, typed: string) {
  const button = page.getByRole("button", { name, exact: true, disabled: false });
  await waitForRecovery(page, button);
  expectEqual("Text in the field", await field.inputValue(), typed);
  await button.click();
}

/** As if the user looked at another app and came back. */
const switchAppAndBack = (page: Page) =>
  page.evaluate(() => {
    for (const value of ["hidden", "visible"]) {
      Object.defineProperty(document, "visibilityState", { value, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }
  });

const TRON_FRIEND = "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8";

/** Opens Ada's home screen. On Tron she has 50 USDT, but nothing to pay a fee with. */
async function openHome(scene: Scene): Promise<Page> {
  const { tron } = scene.network.control;
  tron.change({ welcomeCoins: false });
  const page = await openWithStorage(scene, {
    "user-storage": userStorage([await savedAccount(scene, "Ada")]),
  });
  const { tron: wallet } = await waitForWallets(page, "Ada");
  await tron.pay({ to: wallet!.address, amount: "50000000", token: "USDT" });
  return page;
}

async function fillInTron(page: Page) {
  await press(page, "Send");
  await press(page, "Select Asset...");
  await press(page, "USDT TRON");
  await typeInto(page.getByLabel("Recipient's address"), TRON_FRIEND);
  await typeInto(page.getByLabel("Amount of USDT"), "5");
}

journey(
  "forms that are filled in during an outage recover, and their payments go through",
  async (scene) => {
    const { screenshot } = scene;
    const page = await openHome(scene);

    // A swap with a stablecoin, then one through Thorchain.
    const payField = page.getByRole("textbox", { name: "You pay" });
    await duringOutage(page, () => press(page, "Buy/Swap"));
    await waitForRecovery(page, page.getByText("Balance: 1,000 USDT"));
    await typeInto(payField, "12.5");
    await duringOutage(page, () => switchAppAndBack(page));
    await screenshot(page, "1-swap");
    await send(page, "Buy TOVI", payField, "12.5");
    await confirm(page);
    await press(page, "Done");

    await press(page, "Buy/Swap");
    await press(page, /^Pay with/);
    await page.getByRole("radio", { name: /^BTC / }).click();
    await duringOutage(page, () => typeInto(payField, "0.001"));
    await screenshot(page, "2-thorchain");
    await send(page, "Buy TOVI", payField, "0.001");
    await confirm(page);
    await press(page, "Done");

    // A token on Tron, whose fee can only be paid through a relay.
    await page.getByRole("tab", { name: "Other Assets" }).click();
    await page.getByRole("button", { name: /^USDT/ }).first().waitFor();
    await duringOutage(page, () => fillInTron(page));
    await screenshot(page, "3-tron");
    await send(page, "Send", page.getByLabel("Amount of USDT"), "5");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");

    // The exchange on layer 2, then a payment in the layer-2 coin.
    await page.getByRole("tab", { name: "Zovid & Ivuv" }).click();
    const fromField = page.getByRole("textbox", { name: "From", exact: true });
    await duringOutage(page, async () => {
      await press(page, "Swap");
      await typeInto(fromField, "0.1");
      await see(page, "No Liquidity");
    });
    await screenshot(page, "4-exchange");
    await send(page, "Swap", fromField, "0.1");
    await see(page, "Swap successful!");
    await press(page, "Back");

    await page.getByRole("tab", { name: "Vexa" }).click();
    const amount = page.getByLabel("Amount of VEXA");
    await duringOutage(page, async () => {
      await press(page, "Send");
      await typeInto(page.getByLabel("Recipient's address"), `0x${"5".repeat(40)}`);
      await typeInto(amount, "0.5");
    });
    await screenshot(page, "5-vexa");
    await waitForRecovery(page, page.getByText(/^0\.0+[1-9]\d* VEXA/));
    expectEqual("Text in the field", await amount.inputValue(), "0.5");
    // If "Max" were more than can be paid, the payment would be rejected.
    await press(page, "Max");
    await press(page, "Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
  },
);

journey(
  "the wallet doesn't say that coins for the fee are missing until it knows whether the token can pay the fee",
  async (scene) => {
    const { screenshot, network } = scene;
    const { evmNodes, buy } = network.control;
    evmNodes.change({ welcomeCoins: false });
    const page = await openHome(scene);
    const { ethereum } = await waitForWallets(page, "Ada");
    await evmNodes.pay({ to: ethereum!.address, amount: "50000000", token: "USDT" });
    // The forwarder's fee on Tron, and the relay's list of assets for the other chains.
    await abortRequests(page, (request) =>
      /flatFee|\/transfer-gasless\/.*\/assets$/.test(`${request.postData()} ${request.url()}`),
    );
    const unread = page.getByText(/^Could not check USDT fee eligibility/);
    await page.getByRole("tab", { name: "Other Assets" }).click();
    await fillInTron(page);
    await waitForRecovery(page, unread);
    await screenshot(page, "1-send");
    await press(page, "Back");

    await page.getByRole("tab", { name: "Norvane" }).click();
    await press(page, "Buy/Swap");
    await page.getByRole("tab", { name: "KELV" }).click();
    const pay = async (paymentOption: RegExp) => {
      await press(page, /^Pay with/);
      await page.getByRole("radio", { name: paymentOption }).click();
      await typeInto(page.getByRole("textbox", { name: "You pay" }), "20");
    };
    await pay(/^USDT.*Tron/);
    await waitForRecovery(page, unread);
    await screenshot(page, "2-buy");

    // The relay responds again. After creating the order, the wallet rechecks whether the relay can pay the fee.
    await pay(/^USDT.*Ethereum/);
    await page.unroute("**");
    await press(page, "Buy KELV");
    await see(page, "20.5 USDT");
    await confirm(page);
    await see(page, "Transaction Submitted");
    const payments = await buy.payments({ id: buy.orders()[0]!.id });
    expectEqual("Payments to the order", payments.length, 1);
  },
);
