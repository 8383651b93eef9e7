import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openLocked, openWith, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { enterPasscode, press, see } from "./user";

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

/** The sample DApp in a window of its own. */
async function openDapp({ context, network }: Scene): Promise<Page> {
  const dapp = await context.newPage();
  await dapp.goto(`${network.outsideOrigin}/net/dapp`);
  return dapp;
}

/** Hands the wallet's window the address that the DApp shows. */
async function connect(dapp: Page, wallet: Page) {
  await press(dapp, "Connect a wallet");
  const link = dapp.locator("#link");
  await dapp.waitForFunction(() => document.querySelector<HTMLTextAreaElement>("#link")?.value);
  const address = new URL(await link.inputValue());
  await wallet.evaluate((hash) => (location.hash = hash), address.hash);
  await wallet.getByRole("dialog", { name: "DApp wants to connect" }).waitFor();
}

const ASKED = [
  "personal_sign",
  "eth_signTypedData_v4",
  "eth_sendTransaction",
  "Token transfer",
  "Unlimited approval",
  "Permit",
];
/** A new card takes no press at first. */
const SHIELDED_MS = 500;

async function ask(dapp: Page, kind: string) {
  await press(dapp, kind);
  await press(dapp, "Ask the wallet");
}

journey("a DApp is connected, reads answers, and is let go", async (scene) => {
  const wallet = await openLocked(scene, [await savedAccount(scene, "Ada")]);
  await press(wallet, "Settings");
  await press(wallet, "DApps");
  await see(wallet, "No active sessions");
  await scene.look(wallet, "nothing");
  const dapp = await openDapp(scene);
  await connect(dapp, wallet);
  await scene.look(wallet, "proposal");
  await wallet.waitForTimeout(SHIELDED_MS);
  await press(wallet, "Approve");
  await see(wallet, "Sample DApp");
  await dapp.getByText("Connected:").waitFor();
  await scene.look(wallet, "session");

  const card = wallet.getByRole("dialog", { name: "Sample DApp" });
  for (const [at, kind] of ASKED.entries()) {
    await ask(dapp, kind);
    await card.waitFor();
    await wallet.waitForTimeout(SHIELDED_MS);
    await scene.look(wallet, kind.replaceAll(" ", "-"));
    await card.getByRole("button", { name: /^(Sign|Confirm)$/ }).click();
    if (kind !== "personal_sign") await enterPasscode(wallet);
    await dapp
      .getByText(/^(Signer|Receipt success)/)
      .nth(at)
      .waitFor();
  }
  await scene.look(dapp, "dapp");
});
