/*
 * Buys KELV through the form on the home screen, with several currencies and chains. Each journey
 * opens the form with a saved account, picks a payment option and an amount, and follows the order
 * to its payment or to the point where the user leaves. The journeys with Binance and Tovi then
 * ask the local buying service how many payments reached the order. Faults and missing coins have
 * to be set up before the step that meets them.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see, typeInto } from "./user";

/** Opens the buy form from the home screen, for a user with test coins. */
async function openForm(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  await press(page, "Buy/Swap");
  await page.getByRole("tab", { name: "KELV" }).click();
  // Waiting for the balance makes sure that the form knows what the user can pay before a journey
  // fills it in.
  await see(page, "Balance: 1,000 USDT");
  return page;
}

async function fillForm(page: Page, amount: string, paymentOption: RegExp) {
  await page.getByRole("button", { name: /^Pay with/ }).click();
  await page.getByRole("radio", { name: paymentOption }).click();
  await typeInto(page.getByRole("textbox", { name: "You pay" }), amount);
}

journey("KELV can be bought with USDT, which also pays the network fee", async (scene) => {
  const { screenshot, network } = scene;
  const { buy } = network.control;
  const page = await openForm(scene);
  await screenshot(page, "empty");
  await fillForm(page, "10.5", /^USDT.*Binance/);
  await page.getByRole("switch", { name: "Pay fee in USDT?" }).click();
  await screenshot(page, "filled");
  await press(page, "Buy KELV");
  // The 10.5 USDT for the order plus a network fee of 0.5, which the switch above moved to USDT.
  await see(page, "11 USDT");
  await screenshot(page, "summary");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
  const { id } = buy.orders()[0]!;
  const payments = await buy.payments({ id });
  if (payments.length !== 1)
    throw new Error(`${payments.length} payments reached the order instead of one.`);
});

journey("KELV can be bought with Tovi", async (scene) => {
  const { screenshot, network } = scene;
  const page = await openForm(scene);
  await fillForm(page, "13", /^TOVI/);
  await screenshot(page, "filled");
  await press(page, "Buy KELV");
  await see(page, "Transaction summary");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
  // The wallet must not suggest saving the order's address, since anything sent there later is lost.
  if (await page.getByText(/address book/).isVisible())
    throw new Error("The wallet offers to save the order's address as a contact.");
  const { id } = network.control.buy.orders()[0]!;
  if ((await network.control.buy.payments({ id })).length !== 1)
    throw new Error("The order wasn't paid exactly once.");
});

journey(
  "a user who leaves the buy form while an order is being created stays on the home screen",
  async (scene) => {
    const { screenshot, network } = scene;
    const page = await openForm(scene);
    await fillForm(page, "20", /^USDT.*Ethereum/);
    // Keeps the request open for five seconds, which leaves time to go back while the order is
    // still being created.
    network.control.next({ path: "/pay-orders", delay: 5000 });
    await press(page, "Buy KELV");
    // Leaving before the request has been sent would test a different case, in which no order
    // exists at all.
    while (network.control.calls({ path: "/pay-orders" }).length === 0) {
      await page.waitForTimeout(100);
    }
    await page.goBack();
    await see(page, "Order created — finish the payment from Orders");
    await screenshot(page, "home");
    await page.getByRole("button", { name: "Buy/Swap" }).waitFor();
  },
);

journey("KELV can be bought with USDT on Tron, without any TRX", async (scene) => {
  const { screenshot, network } = scene;
  const { buy, tron } = network.control;
  // Has to come before the account is opened, so that its Tron wallet starts out empty. The
  // balance that `openForm` waits for comes from the other chains.
  tron.change({ welcomeCoins: false });
  const page = await openForm(scene);
  await fillForm(page, "50", /^USDT.*Tron/);
  await page.getByRole("button", { name: "Insufficient USDT balance" }).waitFor();
  // The sender's address is above the recipient's.
  await page.getByRole("button", { name: "Copy" }).first().click();
  const to = await page.evaluate(() => navigator.clipboard.readText());
  // USDT has six decimals on Tron, so this is 50 USDT, exactly the amount in the form. Nothing is
  // left for the fee, which is why the form complains. No TRX is sent.
  await tron.pay({ to, amount: "50000000", token: "USDT" });
  await see(page, /^The transfer amount plus the network fee/);
  await screenshot(page, "no-room-for-the-fee");
  const amount = page.getByRole("textbox", { name: "You pay" });
  // With the fee of 0.5, this comes to 20.5 USDT, which the 50 USDT cover.
  await typeInto(amount, "20");
  // Refuses one order only. The first press refreshes the prices, and the second one goes through.
  buy.refuseNext({ message: "Currency price is out of date" });
  await press(page, "Buy KELV");
  await see(page, /^Prices were refreshed/);
  await press(page, "Buy KELV");
  await see(page, "20.5 USDT");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
});
