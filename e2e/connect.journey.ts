import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { press, see } from "./user";

journey("the explorer opens inside the wallet, and says why when it doesn't", async (scene) => {
  const { context, network } = scene;
  const page = await openWith(scene, {
    "user-storage": userStorage([await savedAccount(scene, "Ada")]),
  });
  await press(page, "Settings");
  await scene.look(page, "tiles");
  await press(page, "Explorer");
  const site = page.frameLocator("iframe[title=Explorer]");
  await site.getByRole("link").first().click();
  await site.getByText(/^Transaction /).waitFor();
  await scene.look(page, "transaction");

  const openMenu = () => press(page, "Options for this page");
  await openMenu();
  await scene.look(page, "menu");
  await press(page, "Copy");
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  if (copied !== `${network.origin}/net/main/explorer`) throw new Error(`Copied ${copied}`);
  const outside = context.waitForEvent("page");
  await press(page, "Open in brower");
  await (await outside).getByText("Newest transactions").waitFor();
  await (await outside).close();
  await openMenu();
  await press(page, "Reload");
  await site.getByText("Newest transactions").waitFor();

  network.control.next({ path: "/net/main/explorer", status: 404 });
  await openMenu();
  await press(page, "Reload");
  await see(page, "Page Not Found");
  await scene.look(page, "not-found");
  await context.setOffline(true);
  await see(page, "Network Connection Error");
  await scene.look(page, "offline");
  await context.setOffline(false);
  await see(page, "Page Not Found");
  await press(page, "Back to home");
  await see(page, "Ada");
});
