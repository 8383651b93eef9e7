import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, savedWallets, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { press, see } from "./user";

/** The orders of a user who has traded for days. */
async function withPast(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([ada]) });
  const wallets = await savedWallets(page, ada.name);
  await page.getByRole("tab", { name: "Other Assets" }).click();
  await see(page, /≈ \$[1-9]/);
  await scene.network.control.trades.past({
    account: ada.shortAddress,
    owner: wallets["ethereum"]!.address,
    wallets: { bitcoin: wallets["bitcoin"]!.address, solana: wallets["solana"]!.address },
  });
  await page.goto("/tradeOrders");
  await passSplash(page);
  return page;
}

const choose = (page: Page, filter: string) =>
  page.getByRole("radio", { name: filter, exact: true }).click();
const row = (page: Page, words: RegExp) => page.getByRole("button", { name: words }).first();

journey("orders: a past in every status, under each filter", async (scene) => {
  const { look } = scene;
  const page = await withPast(scene);
  await see(page, /^Sell .* TOVI$/);
  await look(page, "swaps");
  await choose(page, "Completed");
  await see(page, "USDC sent");
  await look(page, "swaps-completed");
  await choose(page, "Failed");
  await see(page, "Expired");
  await look(page, "swaps-failed");
  await row(page, /Refunded/).click();
  await see(page, "Order ID");
  await look(page, "swap-refunded");
  await press(page, "Back");
  await choose(page, "In progress");
  await see(page, "Action needed");
  await look(page, "swaps-running");
  await page.getByRole("tab", { name: "Purchases" }).click();
  await see(page, "Delivering");
  await look(page, "purchases-running");
  await row(page, /Delivering/).click();
  await see(page, "Order created");
  await look(page, "purchase-running");
  await press(page, "Back");
  await choose(page, "All status");
  await look(page, "purchases");
  await row(page, /Completed/).click();
  await see(page, "Tx hash");
  await look(page, "purchase-completed");
  await press(page, "Back");
  await page.getByRole("tab", { name: "Airdrops" }).click();
  await see(page, "Received");
  await look(page, "airdrops");
  await row(page, /Received/).click();
  await see(page, "Reward tx");
  await look(page, "reward");
  await page.getByRole("link", { name: /Swap order/ }).click();
  await see(page, "Transaction fee");
  await look(page, "its-swap");
});
