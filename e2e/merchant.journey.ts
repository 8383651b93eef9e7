import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see } from "./user";

/** A user of this wallet, and the shop of the local network. */
async function beforeShopping(scene: Scene) {
  const account = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([account]) });
  const { merchant, mainChain } = scene.network.control;
  return {
    page,
    merchant,
    mainChain,
    /** As the link on the shop's page does it. */
    follow: (link: string) =>
      page.evaluate((text) => {
        location.hash = `link=${encodeURIComponent(text)}`;
      }, link),
    pay: async () => {
      await press(page, "Confirm Payment");
      await press(page, "Continue");
      await press(page, "Confirm");
    },
  };
}

journey("a shop's order is paid by its link, and the shop sees it by itself", async (scene) => {
  const { page, merchant, mainChain, follow, pay } = await beforeShopping(scene);
  mainChain.change({ network: "main", blockSeconds: 86_400 });
  const shop = await scene.context.newPage();
  await shop.goto("/net/merchant");
  await shop.getByLabel("Amount").fill("2.5");
  await shop.getByRole("button", { name: "Order" }).click();
  const address = await shop.getByLabel("Link").inputValue();
  await scene.look(shop, "shop");
  const link = decodeURIComponent(address.split("#link=")[1] ?? "");

  await follow(link);
  await see(page, "Pay to");
  await see(page, "2.5 KELV");
  await scene.look(page, "review");
  await pay();
  await see(page, "Transaction Submitted");
  await scene.look(page, "result");
  mainChain.mine({ blocks: 1 });
  await shop.frameLocator("iframe").getByText("Paid. Thank you!").waitFor();

  await press(page, "Back to home");
  await follow(link);
  await see(page, "The transfer was sent.");
  await see(page, "The merchant received the transaction details.");
  await scene.look(page, "again");
  const id = link.match(/Order\+(M-\w+)/)?.[1] ?? "";
  const { payments, notices } = merchant.look({ id });
  if (payments.length !== 1 || notices.length !== 1) throw new Error("Not paid and told once.");
});
