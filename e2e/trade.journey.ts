/*
 * Creates orders through the trade form, unlike tests that make them at the relay. openTrade
 * brings a new user to the form, choose and enterAmount fill it in, and payOrder or leaveOrder
 * deals with the order that opens. Stablecoins go to the swap relay and coins such as BTC and ETH
 * to Thorchain, so expectOrders compares two separate counts for the account. These counts reveal
 * duplicates that the screen wouldn't show. Slow, lost and refused responses are queued before the
 * press or the clock jump that causes the request.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { expectEqual, payAfterDeploy, press, see, typeInto } from "./user";

/** The trade screen of a new user who has never opened Other Assets. */
async function openTrade(scene: Scene) {
  const { thorchain, swapRelay } = scene.network.control;
  thorchain.change({ pause: 300 });
  swapRelay.change({ pause: 300 });
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  await press(page, "Buy/Swap");
  // The balance appears once the form has loaded its data, so tests can type right away without
  // racing it.
  await see(page, "Balance: 1,000 USDT");
  return { page, account: ada.shortAddress };
}

/**
 * Pass expectedValue if the field is meant to alter the text, as when 60.567 becomes 60.56.
 */
const enterAmount = (page: Page, amount: string, expectedValue?: string) =>
  typeInto(page.getByRole("textbox", { name: "You pay" }), amount, expectedValue);

/**
 * The space after the coin keeps ETH from matching a longer symbol that starts the same way. If a
 * coin is listed more than once, the first entry is taken.
 */
async function choose(page: Page, coin: string, action: "Pay" | "Receive" = "Pay") {
  await page.getByRole("button", { name: new RegExp(`^${action} with`) }).click();
  await page
    .getByRole("radio", { name: new RegExp(`^${coin} `) })
    .first()
    .click();
}

/** Waits until the order has loaded, then leaves its screen. */
async function leaveOrder(page: Page) {
  // Going back earlier could leave before the order exists, and a count right after it would then
  // be wrong.
  await page.getByRole("button", { name: "Continue", exact: true }).waitFor();
  await page.goBack();
}

/** Pays the order that just opened, and returns to the home screen. */
async function payOrder(page: Page) {
  await press(page, "Continue");
  await press(page, "Confirm");
  await press(page, "Done");
}

type Counts = { swap: number; thorchain: number };

/**
 * Reads the counts once, so the orders must have been created by then. The total covers the whole
 * test, not the orders since the last check.
 */
function expectOrders({ network }: Scene, account: string, expected: Counts) {
  const { swap, thorchain } = network.control.trades.count({ account });
  if (swap !== expected.swap || thorchain !== expected.thorchain) {
    throw new Error(
      `Unexpected number of orders: ${swap} swaps and ${thorchain} Thorchain orders.`,
    );
  }
}

journey("trade: TOVI can be bought with USDC and BTC, and sold for USDT and ETH", async (scene) => {
  const { screenshot } = scene;
  const { page, account } = await openTrade(scene);
  await screenshot(page, "1-form");
  await choose(page, "USDC");
  await enterAmount(page, "60.567", "60.56");
  await see(page, "Est. airdrop reward");
  await screenshot(page, "2-reward");
  await press(page, "Buy TOVI");
  const done = page.getByRole("button", { name: "Done", exact: true });
  await page.getByRole("button", { name: "Continue", exact: true }).waitFor();
  // The helper is given the Done button as the sign that the payment has finished, so it's pressed
  // here and not by the helper.
  await payAfterDeploy(page, done);
  await done.click();

  await press(page, "Buy/Swap");
  await choose(page, "BTC");
  await enterAmount(page, "0.000299");
  await screenshot(page, "3-bitcoin");
  await press(page, "Buy TOVI");
  await press(page, "Continue");
  // Small amounts must survive to the confirmation with all their digits, neither rounded nor in
  // exponent form.
  await see(page, "0.000299 BTC");
  await screenshot(page, "3-bitcoin-confirmation");
  await press(page, "Confirm");
  await press(page, "Done");

  for (const [coin, name] of [["USDT"], ["ETH"]]) {
    await press(page, "Buy/Swap");
    await press(page, "Direction");
    // USDT is already selected when the form opens, so just ETH has to be chosen.
    if (coin !== "USDT") await choose(page, coin!, "Receive");
    await enterAmount(page, "20");
    await screenshot(page, `4-sell-${name ?? coin}`);
    await press(page, "Sell TOVI");
    await payOrder(page);
  }
  // USDC and USDT made the two swaps, BTC and ETH the two Thorchain orders.
  expectOrders(scene, account, { swap: 2, thorchain: 2 });
});

journey(
  "trade: neither a lost response nor leaving the screen creates a second order",
  async (scene) => {
    const { screenshot, network } = scene;
    const { page, account } = await openTrade(scene);

    // The response is lost. Pressing the button again must open the same order.
    await choose(page, "BTC");
    await enterAmount(page, "0.001");
    // The relay receives the request, but the app doesn't hear back and can't know if an order
    // exists.
    network.control.next({ method: "POST", path: "/swap/thorchain/orders", drop: true });
    await press(page, "Buy TOVI");
    await see(page, /^The request timed out/);
    await screenshot(page, "1-lost");
    await press(page, "Buy TOVI");
    await leaveOrder(page);
    // Two presses, one order. A second one would mean that the retry wasn't recognized as the same
    // request.
    expectOrders(scene, account, { swap: 0, thorchain: 1 });

    // The user leaves before the relay responds, so the order must not open over the home screen.
    await press(page, "Buy/Swap");
    await press(page, "Direction");
    await enterAmount(page, "20");
    // Three seconds are enough for goBack to come first, so the response finds the user on the
    // home screen.
    network.control.next({ method: "POST", path: "/swap/create", delay: 3000 });
    await press(page, "Sell TOVI");
    await page.goBack();
    await see(page, /^Order created/);
    await screenshot(page, "2-left");
    // isVisible doesn't wait. The check is meaningful because the notice above shows that the
    // response has already arrived.
    if (await page.getByText("Transaction summary").isVisible())
      throw new Error("The order opened over the home screen.");
    // The next sale is a new order.
    await press(page, "Buy/Swap");
    await press(page, "Direction");
    await enterAmount(page, "30");
    await press(page, "Sell TOVI");
    await see(page, "30 TOVI");
    // The sales of 20 and 30 TOVI are two swaps, and the Bitcoin order from before is still the
    // single Thorchain one.
    expectOrders(scene, account, { swap: 2, thorchain: 1 });
  },
);

journey("trade: the user is told what blocks an order, and can continue", async (scene) => {
  const { screenshot, network } = scene;
  const { thorchain, swapRelay } = network.control;
  const { page } = await openTrade(scene);
  // More than the 1,000 USDT that the account holds.
  await enterAmount(page, "2000");
  await see(page, "Insufficient USDT balance");
  await screenshot(page, "1-too-much");

  await choose(page, "ETH");
  await enterAmount(page, "0.9");
  await see(page, "Amount is too high to get a quote.");
  await screenshot(page, "2-out-of-range");
  await typeInto(page.getByRole("textbox", { name: "You pay" }), "");

  // While the quote is being updated, the user can't confirm the old price.
  await enterAmount(page, "0.1");
  await see(page, /^Current price impact/);
  await press(page, "Buy TOVI");
  // The locator includes the state of the button, so waiting for it means waiting until the button
  // is enabled or disabled.
  const confirmButton = (disabled: boolean) =>
    page.getByRole("button", { name: "Confirm", exact: true, disabled });
  await confirmButton(false).waitFor();
  // Queued before the clock jumps a minute, which makes the quote due for renewal. The 5 second
  // delay holds the update open long enough to see the disabled button.
  network.control.next({ method: "POST", path: "/swap/thorchain/quote", delay: 5000 });
  await page.clock.fastForward(60_000);
  await confirmButton(true).waitFor();
  await screenshot(page, "3-updating");

  // A rejected quote is replaced immediately, and the user is told why.
  thorchain.refuseNext({ at: "create", code: "quote_changed" });
  await confirmButton(false).click();
  await see(page, "The quote changed. Review and try again.");
  await screenshot(page, "4-changed");
  // After the refusal, the same form must still be able to create an order, with a new amount and
  // a new quote.
  await enterAmount(page, "0.01");
  await press(page, "Buy TOVI");
  await leaveOrder(page);

  // The relay is under maintenance for this coin, and later turned off entirely.
  swapRelay.maintain({ direction: "tovi_buy", chain: "ethereum" });
  await press(page, "Buy/Swap");
  await choose(page, "ETH");
  await press(page, "Buy TOVI");
  await see(page, "Under Maintenance");
  await screenshot(page, "5-maintenance");
  await press(page, "Confirm");
  swapRelay.change({ isEnabled: false });
  await page.goBack();
  await press(page, "Buy/Swap");
  await see(page, /^This feature is under maintenance/);
  await screenshot(page, "6-no-swaps");
  // Turning off the relay must not affect the KELV tab, whose form still opens.
  await page.getByRole("tab", { name: "KELV" }).click();
  await see(page, "You pay");
});

journey(
  "trade: a list of coins that loads late doesn't replace the form that the user is typing in",
  async (scene) => {
    const { control } = scene.network;
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(
      scene,
      { "user-storage": userStorage([ada]) },
      "/otherAssets",
    );
    const path = "/thorchain/counter-assets";
    /** Opens the trade screen from Bitcoin's page. Both the first request for the list of coins and its retry fail. */
    const openFromBitcoin = async (delay: number) => {
      // The fault is queued before the trade screen opens, because opening it sends the first
      // request. With a delay, the list stays unsettled while the user is already typing.
      control.next({ path, status: 503, delay, times: 2 });
      await page.getByRole("button", { name: /^BTC, \$/ }).click();
      await press(page, "Buy/Swap");
    };
    const expectAmount = async (amount: string) =>
      expectEqual("Text in the field", await page.getByLabel("You pay").inputValue(), amount);

    // Without the list, the form for stablecoins opens instead of the one for BTC.
    await openFromBitcoin(0);
    await see(page, "Balance: 1,000 USDT");
    await enterAmount(page, "12.5");
    // runFor fires the timers that fall within the 11 seconds, so the app asks for the list again,
    // and this time nothing makes it fail.
    await page.clock.runFor(11_000);
    await page.getByRole("button", { name: /^Pay with/ }).click();
    await page.getByRole("radio", { name: /^BTC / }).waitFor();
    await scene.screenshot(page, "1-without-list");
    // Closes the list without choosing. BTC is available by now, but the form must stay on USDT
    // and keep the 12.5.
    await page.keyboard.press("Escape");
    await see(page, "Balance: 1,000 USDT");
    await expectAmount("12.5");

    // The user types in the BTC form before the list has loaded.
    await page.goto("/otherAssets");
    await passSplash(page);
    await openFromBitcoin(2000);
    await enterAmount(page, "0.001");
    // Counts failures since the start of the test: two from the first opening and two from this
    // one, which makes the four awaited below.
    const countLost = () => control.calls({ path }).filter(({ status }) => status === 503).length;
    while (countLost() < 4) await page.waitForTimeout(100);
    await page.waitForTimeout(500);
    await scene.screenshot(page, "2-unlisted");
    await page.clock.runFor(11_000);
    // The balance shows that the list has now loaded for the BTC form. The typed amount must have
    // outlived that change.
    await see(page, "Balance: 0.035 BTC");
    await expectAmount("0.001");
  },
);
