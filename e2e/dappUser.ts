// Steps taken by a user who connects the local network's sample DApp to the wallet.
import type { Page } from "playwright-core";
import type { Scene } from "./scene";
import { press } from "./user";

/** Long enough for a new dialog to accept clicks. */
export const SHIELDED_MS = 700;

/** Opens the sample DApp in a page of its own. */
export async function openDapp({ context, network }: Scene): Promise<Page> {
  const dapp = await context.newPage();
  await dapp.goto(`${network.outsideOrigin}/net/dapp`);
  return dapp;
}

/** Opens the DApp's connection link in the wallet's page. */
export async function connect(dapp: Page, wallet: Page) {
  await press(dapp, "Connect a wallet");
  const link = dapp.locator("#link");
  await dapp.waitForFunction(() => document.querySelector<HTMLTextAreaElement>("#link")?.value);
  const url = new URL(await link.inputValue());
  await wallet.evaluate((hash) => (location.hash = hash), url.hash);
  await wallet.getByRole("dialog", { name: "DApp wants to connect" }).waitFor();
}

export async function sendRequest(dapp: Page, kind: string) {
  await press(dapp, kind);
  await press(dapp, "Send request");
}

export const requestDialog = (wallet: Page) => wallet.getByRole("dialog", { name: "Sample DApp" });

export async function confirmRequest(wallet: Page, name: "Sign" | "Confirm") {
  await requestDialog(wallet).waitFor();
  await wallet.waitForTimeout(SHIELDED_MS);
  await requestDialog(wallet).getByRole("button", { name }).click();
}
