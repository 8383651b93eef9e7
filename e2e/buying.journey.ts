/*
 * Buys coins on the layer-2 side and follows the orders through payment, outages, price changes
 * and expiry. A journey usually opens the form, makes an order and pays it from the wallet or from
 * outside, then asks the local buying service what really arrived. The service, the chains and the
 * page's clock are all controlled by the test, so slow answers and price changes happen at chosen
 * moments. The rule behind most journeys is that a retry may create neither a second order nor a
 * second payment.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage, waitForWallets } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { confirm, expectEqual, press, see } from "./user";

/** Opens the form for a user with test coins. */
async function openForm(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) }, "/kavo");
  // The sign stands before an estimated amount, so the prices have loaded once it appears.
  await see(page, /^≈/);
  return page;
}

/** Continues from the form to the page where the order can be paid from the wallet. */
async function makeOrder(page: Page) {
  await press(page, "Continue");
  await see(page, "Receiving address");
  await press(page, "Continue");
  await press(page, "Confirm");
  // This is the label on the wallet's own send form. The page for paying from outside says
  // "Recipient address" instead, so the two can't be confused.
  await see(page, "Recipient's address");
}

journey("a purchase from the layer-2 home can be paid with USDT from the wallet", async (scene) => {
  const { screenshot, network } = scene;
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) }, "/");
  await page.getByRole("tab", { name: "Vexa" }).click();
  await screenshot(page, "vexa");
  await press(page, "Buy");
  await page.getByRole("button", { name: /^Pay with: USDT-[A-Z0-9]+$/ }).waitFor();
  // This journey pays from the wallet, so it goes on only after the "EXT" mark has gone.
  await page.getByText("EXT").waitFor({ state: "detached" });
  await screenshot(page, "form");
  await press(page, "Continue");
  await see(page, "Receiving address");
  await screenshot(page, "summary");
  await press(page, "Continue");
  await screenshot(page, "confirmation");
  await press(page, "Confirm");
  await see(page, "Recipient's address");
  await screenshot(page, "send");
  await press(page, "Send");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
  const [order] = network.control.buy.orders();
  if ((await network.control.buy.payments({ id: order!.id })).length !== 1)
    throw new Error("The order wasn't paid exactly once.");
  // Loads the app afresh, so the completed order has to come from saved data or the service and
  // not from the page's memory.
  await page.goto("/kavoOrders");
  await passSplash(page);
  await see(page, "Completed");
  await screenshot(page, "orders");
});

journey(
  "a wallet with 100 USDT and a trace of BNB only gets an order that it can pay",
  async (scene) => {
    const { screenshot, network } = scene;
    const { buy, evmNodes, tron, next } = network.control;
    // Both have to be switched off before the account is opened. Otherwise the wallet would get
    // test coins and could pay in ways that this journey rules out.
    evmNodes.change({ welcomeCoins: false });
    tron.change({ welcomeCoins: false });
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
    const wallets = await waitForWallets(page, ada.name);
    const to = wallets["bnb-smart-chain"]!.address;
    // USDT has 18 decimals on this chain, unlike the six on Tron, so 100 USDT is a 1 followed by
    // 20 zeros. That is beyond the range in which ordinary numbers are exact, hence the BigInt.
    await evmNodes.pay({ chain: "bsc", to, amount: String(100n * 10n ** 18n), token: "USDT" });
    // Without a token, the chain's own coin is sent: 1000000000 units of 18 decimals are
    // 0.000000001 BNB. That is too little for a network fee, so the fee has to come out of the
    // USDT.
    await evmNodes.pay({ chain: "bsc", to, amount: "1000000000" });

    // The user presses the button before the wallet knows who pays the network fee.
    next({ path: "/assets", delay: 3000, times: 5 });
    await page.getByRole("tab", { name: "Vexa" }).click();
    await press(page, "Buy");
    await page.getByRole("button", { name: /^Pay with: USDT-BEP20$/ }).waitFor();
    await page.getByText("EXT").waitFor({ state: "detached" });
    const continueButton = page.getByRole("button", { name: "Continue", exact: true });
    await continueButton.click();
    // The preset amount already takes the whole 100 USDT, so no room is left for the fee.
    await see(page, /^The transfer amount plus the network fee/);
    await see(page, /^You don't have any VEXA/);
    await screenshot(page, "too-much");
    expectEqual("The button is enabled", await continueButton.isEnabled(), false);

    // The button that selects the currency covers half of the field.
    await page
      .getByRole("textbox", { name: "Estimated Pay" })
      .click({ position: { x: 20, y: 20 } });
    // Selects the preset amount, so that typing replaces it instead of adding to it.
    await page.keyboard.press("ControlOrMeta+a");
    // Leaves 0.5 USDT of the 100 for the fee.
    await page.keyboard.type("99.5");
    await press(page, "Continue");

    // The price rises so far that the fee isn't covered anymore, and later falls again.
    await see(page, "Receiving address");
    buy.change({ rates: { DORU: "0.997" } });
    await page.clock.fastForward(15_000);
    // At the new rate, 99.5 / 0.997 is about 99.8. With the fee of 0.5, that makes 100.3, more
    // than the 100 USDT in the wallet. The new price only appears once the clock has moved on.
    await see(page, "99.8");
    await see(page, /^The transfer amount plus the network fee/);
    await screenshot(page, "too-expensive");
    // The form's button can still match under the summary, so the last match is taken.
    expectEqual("The button is enabled", await continueButton.last().isEnabled(), false);
    // Null takes the changed rate back. After another 15 seconds on the clock, the order is
    // affordable again and the button must work.
    buy.change({ rates: { DORU: null } });
    await page.clock.fastForward(15_000);
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, "Recipient's address");
    await screenshot(page, "send");
    await press(page, "Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
    const [order] = buy.orders();
    expectEqual("Payments", (await buy.payments({ id: order!.id })).length, 1);
  },
);

journey("a purchase can be paid in two parts from an external wallet", async (scene) => {
  const { screenshot, network } = scene;
  const page = await openForm(scene);
  await screenshot(page, "form");
  await page.getByRole("button", { name: /^Pay with/ }).click();
  await screenshot(page, "payments");
  // Several Tron options can match. The last one is the payment from an external wallet, which
  // leads to the page with the code.
  await page
    .getByRole("radio", { name: /USDT.*Tron/ })
    .last()
    .click();
  await press(page, "Continue");
  await see(page, "Receiving address");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Recipient address");
  await screenshot(page, "code");
  const { id } = network.control.buy.orders()[0]!;
  // With six decimals, this is 40.0001 USDT, so 59.9999 of the 100 remain. The odd amount reveals
  // any rounding to fewer places.
  await network.control.buy.pay({ id, amount: "40000100" });
  // If this were rounded, the user would send too much or too little.
  await see(page, "59.9999");
  await screenshot(page, "half");
  // Without an amount, this pays what is still missing, which completes the order.
  await network.control.buy.pay({ id });
  await see(page, "Completed");
  await screenshot(page, "done");
  // The default covers an empty list, so a missing order ends in the error below instead of a
  // failed destructuring.
  const [{ hash, bonus } = {}] = network.control.buy.orders();
  if (!hash || !bonus?.hash) throw new Error("The coins or their bonus weren't delivered.");
  await press(page, "Go to order history");
  await see(page, "All");
  await screenshot(page, "orders");
});

journey("an order whose payment got no response isn't paid twice", async (scene) => {
  const { screenshot, network } = scene;
  const page = await openForm(scene);
  await page.getByText("EXT").waitFor({ state: "detached" });
  await makeOrder(page);
  const { id } = network.control.buy.orders()[0]!;
  // Set before the payment, so the service goes on reporting the order as unpaid. The wallet has
  // to remember by itself that it has already sent the coins.
  network.control.buy.wish({ id, blindFor: 600 });
  // The transaction reaches the chain but the wallet gets no answer, so it can't know whether the
  // payment worked.
  network.control.next({ method: "eth_sendRawTransaction", drop: true });
  await press(page, "Send");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction still under processing");
  await screenshot(page, "unconfirmed");
  await page.goto("/kavoOrders");
  await passSplash(page);
  // The order is paid on whichever chain's balance loaded first.
  await page.getByRole("button", { name: /Ethereum|BNB Smart Chain/ }).click();
  await see(page, "Receiving payment");
  await screenshot(page, "receiving");
  const { length } = await network.control.buy.payments({ id });
  if (length !== 1) throw new Error(`${length} payments reached the order instead of one.`);
});

journey(
  "an order can be paid right after startup, before the background jobs have loaded",
  async (scene) => {
    const { context, screenshot, network } = scene;
    // The account's wallets were already created in an earlier run.
    const earlierPage = await openForm(scene);
    await earlierPage.getByText("EXT").waitFor({ state: "detached" });
    await earlierPage.close();

    // The handler neither continues nor aborts the request, so the script stays pending and never
    // loads. Aborting it, as is done for the order's handler below, would cause an error instead.
    await context.route(/BackgroundJobs/, () => undefined);
    const page = await scene.open("/kavo");
    await see(page, /^≈/);
    await makeOrder(page);
    const { id } = network.control.buy.orders()[0]!;
    const expectPayments = async (wanted: number) =>
      expectEqual(
        "Payments to the order",
        (await network.control.buy.payments({ id })).length,
        wanted,
      );
    await press(page, "Send");

    // The order's handler can't be loaded at first.
    const handlerChunk = /buyOrderHandler/;
    await context.route(handlerChunk, (route) => route.abort());
    await confirm(page);
    await see(page, /^Network connection is unstable/);
    await screenshot(page, "without-handler");
    await press(page, "Back");
    // Confirms that the failed attempt sent nothing. Without this check, the single payment at the
    // end might have come from either attempt.
    await expectPayments(0);
    // Lets the script load again, so the second confirmation must fetch it anew rather than keep
    // the earlier failure.
    await context.unroute(handlerChunk);

    await confirm(page);
    await see(page, "Transaction Submitted");
    await expectPayments(1);
  },
);

journey(
  "a purchase can be retried after an outage or a price change, and creates only one order",
  async (scene) => {
    const { screenshot, network } = scene;
    const { buy, next } = network.control;
    next({ path: "/purchase-options", status: 503, times: 2 });
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) }, "/kavo");
    await see(page, /^Loading product information/);
    await screenshot(page, "down");
    // While the product information is missing, this button loads it again. The two queued
    // failures are used up by then.
    await press(page, "Continue");
    await see(page, /^≈/);
    await press(page, "Continue");
    await see(page, "Receiving address");
    const checkOut = async () => {
      await press(page, "Continue");
      await press(page, "Confirm");
    };
    // This request fails before an order exists, and the refusal after it creates none either, so
    // both may be retried from the summary.
    next({ path: "/pay-orders", status: 503 });
    await checkOut();
    await see(page, "Failed to checkout");
    await screenshot(page, "failed");
    await press(page, "Close");
    buy.refuseNext({ message: "Currency price is out of date" });
    await checkOut();
    await see(page, "Exchange rate updated. Please try again.");
    await press(page, "Close");
    // Here the order is created and only reading it back fails. The wallet must report it as
    // created and not offer another checkout, which would make a second order.
    next({ path: "/orders/1", status: 503 });
    await checkOut();
    await see(page, /^Order created/);
    await see(page, "Pending Payment");
    await screenshot(page, "orders");
    const [order, ...others] = buy.orders();
    if (others.length > 0) throw new Error("The purchase created more than one order.");

    // The order expires, but the service is slow to report it.
    buy.wish({ id: order!.id, secondsLeft: 0, blindFor: 600 });
    // The form preselects a chain whose balance has loaded, so it isn't always the same one.
    await page.getByRole("button", { name: /Ethereum|BNB Smart Chain|Tron/ }).click();
    // The service still reports the order as open, so the wallet has to notice the deadline itself
    // and disable the code before anyone pays too late.
    await page.getByTestId("qr-disabled").waitFor();
    await screenshot(page, "expired");
  },
);
