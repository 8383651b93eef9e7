/*
 * Drives purchases in a shop that the wallet embeds as an iframe, from the banner to a paid order.
 * Each journey starts with openBanner, which opens the wallet with one saved account and returns
 * the page, the shop's frame and the merchant and mainChain controls that decide how the shop and
 * the chain behave. What the shop shows is reached through shop, the wallet's own dialogs through
 * page. A payment is confirmed in the wallet, then detected by the shop, and shows as paid once
 * the test mines a block.
 */
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { press, see } from "./user";

/**
 * Stops before the shop: callers call enter themselves, and again whenever a reload or Back has
 * closed it.
 */
async function openBanner(scene: Scene) {
  const account = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
  const { merchant, mainChain } = scene.network.control;
  // 86,400 seconds is a whole day, so the wait for the next block lasts until a test calls
  // mainChain.mine.
  mainChain.change({ network: "main", blockSeconds: 86_400 });
  // A frame locator is resolved anew at each use, so shop stays valid after the wallet reloads or
  // the iframe is replaced.
  const shop = page.frameLocator('iframe[title="Buy SARN METAL"]');
  const order = async (currency: string) => {
    await shop.getByLabel("Pay in").selectOption(currency);
    await shop.getByRole("button", { name: "Order" }).click();
    await shop.getByText("Waiting for your payment").waitFor();
  };
  const enter = () => press(page, "Buy SARN METAL");
  return { page, shop, order, enter, merchant, mainChain };
}

journey(
  "a user buys one miner with KELV and one with TOVI, and the shop shows both as paid",
  async (scene) => {
    const { page, shop, order, enter, mainChain, merchant } = await openBanner(scene);
    await page.getByRole("button", { name: "Buy SARN METAL" }).waitFor();
    await scene.screenshot(page, "banner");
    await enter();
    await shop.getByRole("link", { name: "Buy a miner" }).waitFor();
    // If the page goes back to an order's form without loading it, the wallet reloads the page.
    await shop.locator("body").evaluate(() => {
      history.pushState(null, "", "/checkout");
      history.pushState(null, "", "/elsewhere");
      history.back();
    });
    for (const currency of ["KELV", "TOVI"]) {
      await order(currency);
      await scene.screenshot(page, `order-${currency}`);
      await shop.getByRole("button", { name: "Pay" }).click();
      await press(page, "Confirm Payment");
      await press(page, "Continue");
      await press(page, "Confirm");
      await shop.getByText("Payment detected. Waiting for the next block.").waitFor();
      // Mined only after the shop has detected the payment, so the waiting text is sure to be seen
      // before the order turns paid.
      mainChain.mine({ blocks: 1 });
      await shop.getByText("Paid. Thank you!").waitFor();
      await scene.screenshot(page, `paid-${currency}`);
      await shop.getByRole("link", { name: "Order something else" }).click();
    }
    await order("SARN");
    await shop.getByRole("button", { name: "Pay" }).click();
    await see(page, "Insufficient balance");
    await scene.screenshot(page, "missing");
    await page.getByRole("button", { name: "Back", exact: true }).last().click();

    // If the page doesn't acknowledge the payment, the wallet reloads it.
    merchant.shop({ isSilent: true });
    await shop.getByRole("link", { name: "Order something else" }).click();
    await order("KELV");
    // The silent setting is withdrawn once the order's form is open, so the page that the wallet
    // loads in its place can respond.
    merchant.shop();
    await shop.getByRole("button", { name: "Pay" }).click();
    await press(page, "Confirm Payment");
    await press(page, "Continue");
    await press(page, "Confirm");
    await page.clock.runFor(4000);
    await shop.getByText("Payment detected. Waiting for the next block.").waitFor();
  },
);

journey(
  "the shop's page can't access the wallet, and no other page opens in its place",
  async (scene) => {
    const { page, shop, enter, merchant } = await openBanner(scene);
    const { remoteConfig } = scene.network.control;
    await enter();
    await shop.getByRole("link", { name: "Buy a miner" }).waitFor();
    // Counts the attempts that don't throw, so 0 means all three were blocked; readable storage
    // alone would give 1. Assigning a location is normally allowed across origins, so that attempt
    // tests whether navigation of the top window is blocked.
    const reached = await shop.locator("body").evaluate(() => {
      const attempts = [
        () => parent.document.title,
        () => parent.localStorage.length,
        () => (top!.location.href = "/"),
      ];
      return attempts.filter((attempt) => {
        try {
          attempt();
          return true;
        } catch {
          return false;
        }
      }).length;
    });
    if (reached > 0) throw new Error("The shop's page can access the wallet.");
    // Sends the shop's next page to the wallet's own origin, which the wallet must refuse to show
    // inside the frame.
    merchant.shop({ redirectTo: `${scene.network.origin}/net/mail` });
    await shop.getByRole("link", { name: "Buy a miner" }).click();
    await page.clock.runFor(4000);
    await see(page, "Couldn't load the page");
    await scene.screenshot(page, "redirected");
    merchant.shop();
    await press(page, "Retry");
    await shop.getByRole("link", { name: "Buy a miner" }).waitFor();

    // Back first undoes the page's own navigation. Once the shop is closed, those steps must not get in the way.
    await shop.getByRole("link", { name: "Buy a miner" }).click();
    await shop.getByLabel("Pay in").waitFor();
    // One step back must return to the shop's first page rather than leave the shop, or the next
    // click finds no link.
    await page.evaluate(() => history.back());
    await shop.getByRole("link", { name: "Buy a miner" }).click();
    await shop.getByLabel("Pay in").waitFor();
    await page.getByRole("button", { name: "Back" }).click();
    await page.locator("iframe").waitFor({ state: "detached" });
    await press(page, "Receive");
    await page.getByRole("heading", { name: "Receive KELV", exact: true }).waitFor();
    await page.waitForTimeout(500);
    // A single step must leave the Receive page. A step left over from the closed shop would use
    // it up, and the Receive button wouldn't return.
    await page.evaluate(() => history.back());
    await page.getByRole("button", { name: "Receive", exact: true }).waitFor();

    const members = { bannerLinkUrl: `${scene.network.origin}/net/mail` };
    remoteConfig.change({ document: "main", members });
    await page.reload();
    await passSplash(page);
    await enter();
    await see(page, "Couldn't load the page");
  },
);

journey("an interrupted purchase can be found again, and is paid once", async (scene) => {
  const { page, shop, order, enter, mainChain, merchant } = await openBanner(scene);
  await enter();
  await shop.getByRole("link", { name: "Buy a miner" }).click();
  await order("KELV");
  // From "Order M-12ab" this takes "M-12ab". Without a match, reading [0] throws and ends the
  // journey.
  const id = /M-\w+/.exec((await shop.getByText(/^Order M-/).textContent()) ?? "")![0];
  const payments = () => merchant.look({ id }).payments.length;
  scene.network.control.next({ method: "kelvsnp_txSend", drop: true });
  await shop.getByRole("button", { name: "Pay" }).click();
  await press(page, "Confirm Payment");
  await press(page, "Continue");
  await press(page, "Confirm");
  // Reloading before the merchant has the payment could interrupt it before it was sent, and leave
  // nothing to find again.
  while (payments() === 0) await page.waitForTimeout(50);
  await page.reload();
  await passSplash(page);

  await enter();
  await shop.getByRole("link", { name: "Buy a miner" }).waitFor();
  await scene.screenshot(page, "found");
  await press(page, "Check order");
  await shop.getByText("Payment detected. Waiting for the next block.").waitFor();
  await shop.getByRole("button", { name: "Pay" }).click();
  // A dialog that should stay away can't be waited for, so the wallet gets half a second to show
  // it.
  await page.waitForTimeout(500);
  if (await page.getByRole("button", { name: "Confirm Payment" }).isVisible()) {
    throw new Error("The wallet offers to pay the order again.");
  }
  mainChain.mine({ blocks: 1 });
  await shop.getByText("Paid. Thank you!").waitFor();
  await page.clock.runFor(4000);
  await page.getByRole("button", { name: "Back" }).click();
  await enter();
  await shop.getByRole("link", { name: "Buy a miner" }).waitFor();
  if (await page.getByRole("button", { name: "Check order" }).isVisible()) {
    throw new Error(
      "The wallet still asks the user to check an order that the shop shows as paid.",
    );
  }
  if (payments() !== 1) throw new Error(`The order was paid ${payments()} times.`);
});
