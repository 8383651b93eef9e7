import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { press, see } from "./user";

/** The form of a user who holds test coins. */
async function atForm(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([ada]) }, "/kavo");
  await see(page, /^≈/);
  return page;
}

journey("buying DORU from the layer-2 home, paid with USDT from the wallet", async (scene) => {
  const { look, network } = scene;
  const ada = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([ada]) }, "/");
  await page.getByRole("tab", { name: "Vexa" }).click();
  await look(page, "vexa");
  await press(page, "Buy");
  await page.getByRole("button", { name: /^Pay with: USDT-[A-Z0-9]+$/ }).waitFor();
  await page.getByText("EXT").waitFor({ state: "detached" });
  await look(page, "form");
  await press(page, "Continue");
  await see(page, "Receiving address");
  await look(page, "summary");
  await press(page, "Continue");
  await look(page, "last-word");
  await press(page, "Confirm");
  await see(page, "Recipient's address");
  await look(page, "send");
  await press(page, "Send");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
  const [order] = network.control.buy.orders();
  if ((await network.control.buy.payments({ id: order!.id })).length !== 1)
    throw new Error("Not paid once");
  await page.goto("/kavoOrders");
  await passSplash(page);
  await see(page, "Completed");
  await look(page, "orders");
});

journey("buying KELV, paid in two parts from an outside wallet", async (scene) => {
  const { look, network } = scene;
  const page = await atForm(scene);
  await look(page, "form");
  await page.getByRole("button", { name: /^Pay with/ }).click();
  await look(page, "payments");
  await page
    .getByRole("radio", { name: /USDT.*Tron/ })
    .last()
    .click();
  await press(page, "Continue");
  await see(page, "Receiving address");
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, "Recipient address");
  await look(page, "code");
  const { id } = network.control.buy.orders()[0]!;
  await network.control.buy.pay({ id, amount: "half" });
  await see(page, "50");
  await look(page, "half");
  await network.control.buy.pay({ id });
  await see(page, "Completed");
  await look(page, "done");
  await press(page, "Go to order history");
  await see(page, "All");
  await look(page, "orders");
});
