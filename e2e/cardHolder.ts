// Steps taken by a user who has the payment card.
import type { Locator, Page } from "playwright-core";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see, typeInto } from "./user";

export const openCardTab = (page: Page) =>
  page.getByRole("tab", { name: "Card", exact: true }).click();

export async function signIn({ network }: Pick<Scene, "network">, page: Page, email: string) {
  await typeInto(page.getByRole("textbox", { name: "Email address" }), email);
  await press(page, "Send code");
  const code = page.getByRole("textbox", { name: "One-time code" });
  await code.waitFor();
  const [letter] = network.control.mail.read({ to: email });
  await typeInto(code, /\d{6}/.exec(letter?.text ?? "")?.[0] ?? "");
  await press(page, "Bind email");
}

export const EMAIL = "ada@example.org";

type CardAccountParams = Parameters<Scene["network"]["control"]["card"]["account"]>[0];

/** Opens the card tab for a user who has passed the checks and is signed in. */
export async function openCards(scene: Scene, params: Partial<CardAccountParams> = {}) {
  const email = params.email ?? EMAIL;
  const accounts = [await savedAccount(scene, "Ada"), await savedAccount(scene, "Bo")];
  scene.network.control.card.account({ ...params, email });
  const page = await openWithStorage(scene, { "user-storage": userStorage(accounts) });
  await openCardTab(page);
  await see(page, "Verify your email");
  await signIn(scene, page, email);
  return page;
}

/** An image of a document that's small enough not to be scaled down. */
export const PHOTO = {
  name: "passport.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
    "base64",
  ),
};

/** Waits until the entry stops moving. While the sheet is still rising, a click could miss it. */
async function clickWhenStill(entry: Locator) {
  const readTop = async () => (await entry.boundingBox())?.y;
  await entry.waitFor();
  for (let before: number | undefined, now = await readTop(); now !== before;) {
    await entry.page().waitForTimeout(100);
    before = now;
    now = await readTop();
  }
  await entry.click();
}

/** Opens a field's list and picks the entry. */
export async function choose(page: Page, field: string, entry: string | RegExp) {
  await press(page, new RegExp(`^${field}, `));
  await clickWhenStill(page.getByRole("dialog").getByRole("radio", { name: entry }));
}
export const pickDate = async (page: Page, field: string, year: string) => {
  await press(page, new RegExp(`^${field}`));
  const sheet = page.getByRole("dialog");
  await clickWhenStill(sheet.getByRole("radio", { name: year, exact: true }));
  await sheet.getByRole("button", { name: /^\d{4}-/ }).click();
};

/** Pays a deposit from its summary, mines it, and returns to the tab. */
export async function payDeposit({ network }: Pick<Scene, "network">, page: Page) {
  await press(page, "Continue");
  await page.getByRole("dialog").getByRole("button", { name: "Confirm" }).click();
  await see(page, "Transaction Submitted");
  network.control.mainChain.mine({ blocks: 3 });
  await press(page, "Back to home");
}
