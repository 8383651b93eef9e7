// Steps taken by a user who starts the wallet for the first time.
import type { Page } from "playwright-core";
import type { Scene } from "./scene";
import { PASSCODE, press, see, tapOrClick, typeCode, typeInto } from "./user";

/**
 * Goes from the introduction to the form that creates or imports an account. On the way, it sets a passcode and skips
 * the second factor.
 */
export async function openAccountForm({ screenshot }: Scene, page: Page, setupOption: RegExp) {
  await press(page, "Skip");
  await see(page, "Welcome to");
  await screenshot(page, "welcome");
  await press(page, /Language/);
  await tapOrClick(page.getByRole("radio", { name: "English" }));
  await press(page, "Next");
  await screenshot(page, "options");
  await press(page, setupOption);
  for (const step of ["Create Passcode", "Confirm Passcode"]) {
    await see(page, step);
    await typeCode(page.getByRole("textbox"), PASSCODE);
  }
  await press(page, "Skip");
}

export async function readPhrase(page: Page): Promise<string[]> {
  await see(page, "Write down these 24 words");
  const text = await page.locator("body").innerText();
  const words = [...text.matchAll(/^\d+\n([a-z]+)$/gm)].map(([, word]) => word!);
  if (words.length !== 24)
    throw new Error(`The recovery phrase has ${words.length} words instead of 24.`);
  return words;
}

export async function verifyPhrase(
  page: Page,
  wordAt: (position: number) => string,
  submit = () => press(page, "Verify"),
) {
  const fields = page.getByRole("textbox", { name: /^Word #/ });
  await fields.first().waitFor();
  for (const field of await fields.all()) {
    const label = await field.getAttribute("aria-label");
    await typeInto(field, wordAt(Number(label?.replace(/\D/g, ""))));
  }
  await submit();
}
