// What every user does on a page.
import type { Page } from "playwright-core";
import { encodeQR } from "qr";
import { PASSCODE } from "./savedState";

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).click();

/** Waits until the text is on the screen. */
export const see = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor();

/** In the sheet that asks for it before a payment and the like. */
export const enterPasscode = (page: Page) =>
  page.getByRole("dialog").getByRole("textbox", { name: "Enter Passcode" }).fill(PASSCODE);

/** Reads a code from a picture of it. */
export async function scan(page: Page, text: string) {
  const buffer = Buffer.from(encodeQR(text, "gif", { scale: 6 }));
  // The code stands in the corner of a picture as wide as phones take them.
  buffer.writeUInt16LE(5712, 6);
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    press(page, "From Album"),
  ]);
  await chooser.setFiles({ name: "code.gif", mimeType: "image/gif", buffer });
}

/** What a service holds, say, in place of what the page shows. */
export function expect(what: string, found: unknown, wanted: unknown) {
  const [one, other] = [found, wanted].map((value) => JSON.stringify(value));
  if (one !== other) throw new Error(`${what}: ${one} in place of ${other}`);
}
