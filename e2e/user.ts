// What every user does on a page.
import type { Page } from "playwright-core";
import { PASSCODE } from "./savedState";

export const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).click();

/** Waits until the text is on the screen. */
export const see = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor();

/** In the sheet that asks for it before a payment and the like. */
export const enterPasscode = (page: Page) =>
  page.getByRole("dialog").getByRole("textbox", { name: "Enter Passcode" }).fill(PASSCODE);
