import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { press, see } from "./user";

/** The form of a user who holds test coins. */
async function atForm(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const saved = { "user-storage": userStorage([ada]) };
  const page = await openWith(scene, saved, "/otherAssetsSwap");
  await see(page, "Balance: 1,000 USDT");
  return page;
}

async function demandOneDeposit({ network }: Scene) {
  const { swapRelay } = network.control;
  const orders = swapRelay.orders();
  const deposits = await swapRelay.deposits({ id: orders.at(-1)!.id });
  if (deposits.length !== 1) throw new Error(`${deposits.length} payments reached the order.`);
}

journey("a swap buys Tovi with USDT", async (scene) => {
  const { look } = scene;
  const page = await atForm(scene);
  await look(page, "form");
  await page.getByRole("textbox", { name: "From USDT" }).pressSequentially("10");
  await see(page, /BNB$/);
  await look(page, "filled");
  await press(page, "Create Swap");
  await see(page, "Transaction summary");
  await look(page, "progress");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Swap Progress");
  await look(page, "status");
  await press(page, "Done");
  await see(page, "Completed");
  await look(page, "home");
  await page.getByRole("button", { name: /^View Details/ }).click();
  await see(page, "Target tx");
  await demandOneDeposit(scene);
});

journey("a swap sells Tovi, and is found again after a reload", async (scene) => {
  const { look } = scene;
  const page = await atForm(scene);
  await press(page, "Direction");
  await page.getByRole("textbox", { name: "From TOVI" }).pressSequentially("20");
  await see(page, /KELV$/);
  await look(page, "filled");
  await press(page, "Create Swap");
  await see(page, "Transaction summary");
  await look(page, "progress");
  await page.reload();
  await passSplash(page);
  await see(page, "In Progress");
  await look(page, "home");
  await page.getByRole("button", { name: /^View Details/ }).click();
  await press(page, "Continue");
  await look(page, "last-word");
  await press(page, "Confirm");
  await see(page, "Swap Progress");
  await press(page, "Done");
  await demandOneDeposit(scene);
  await page.goto("/otherAssetsSwapHistory");
  await passSplash(page);
  await see(page, "History");
  await look(page, "history");
});
