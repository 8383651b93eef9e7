import { journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import { confirm, expectEqual, press, see, typeInto } from "./user";

const SECOND_MS = 1000;

for (const [name, seconds] of [
  ["90 seconds ahead", 90],
  ["20 minutes ahead", 1200],
  ["20 minutes behind", -1200],
] as const) {
  journey(`payments work on a device whose clock is ${name}`, async (scene) => {
    const { context, screenshot, network } = scene;
    const { buy, swapRelay, thorchain, tron } = network.control;
    thorchain.change({ pause: 300 });
    swapRelay.change({ pause: 300 });
    tron.change({ welcomeCoins: false });
    const ada = await savedAccount(scene, "Ada");
    await context.clock.setSystemTime(Date.now() + seconds * SECOND_MS);
    const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
    const { tron: tronWallet } = await waitForWallets(page, ada.name);
    await tron.pay({ to: tronWallet!.address, amount: "50000000", token: "USDT" });

    const fillForm = async (paymentOption: RegExp, amount: string) => {
      await page.getByRole("button", { name: /^Pay with/ }).click();
      await page.getByRole("radio", { name: paymentOption }).first().click();
      await typeInto(page.getByRole("textbox", { name: "You pay" }), amount);
    };
    for (const [paymentOption, amount] of [
      [/^USDT /, "60"],
      [/^BTC /, "0.001"],
    ] as const) {
      await press(page, "Buy/Swap");
      await see(page, /^Balance: \d.* USDT$/);
      await fillForm(paymentOption, amount);
      await press(page, "Buy TOVI");
      await see(page, "Transaction summary");
      await screenshot(page, `order-${amount}`);
      await confirm(page);
      await press(page, "Done");
    }
    const { swap, thorchain: thorchainCount } = network.control.trades.count({
      account: ada.shortAddress,
    });
    expectEqual("Swap orders and Thorchain orders", [swap, thorchainCount], [1, 1]);

    // Ada has nothing to pay a fee with on Tron, so a relay's contract must first be approved to spend the token.
    for (const [paymentOption, amount] of [
      [/^USDT.*Binance/, "10.5"],
      [/^USDT.*Tron/, "20"],
    ] as const) {
      await press(page, "Buy/Swap");
      await page.getByRole("tab", { name: "KELV" }).click();
      await see(page, /^Balance: \d.* USDT$/);
      await fillForm(paymentOption, amount);
      await press(page, "Buy KELV");
      await see(page, "Transaction summary");
      await screenshot(page, `purchase-${amount}`);
      await confirm(page);
      await see(page, "Transaction Submitted");
      await press(page, "Back to Wallet");
    }
    for (const { id } of buy.orders()) {
      expectEqual("Payments to the order", (await buy.payments({ id })).length, 1);
    }
  });
}
