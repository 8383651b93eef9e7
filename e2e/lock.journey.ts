import type { Page } from "playwright-core";
import { totpCode, totpCounter } from "../src/security/verify/totp";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { openScreen } from "./screens";

const MINUTE = 60_000;
const PASSCODE = "271828";

/** Someone with an account and, by now, a passcode; on the offer of a second factor. */
async function withPasscode(scene: Scene, redirectScreen: string): Promise<Page> {
  const account = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([account]) });
  await page.getByRole("button", { name: "Settings" }).waitFor();
  await openScreen(page, "setPasscode", { redirectScreen });
  await page.getByText("Create Passcode").waitFor();
  await scene.look(page, "create");
  await page.keyboard.type(PASSCODE);
  await page.getByText("Confirm Passcode").waitFor();
  await page.keyboard.type(PASSCODE);
  await page.getByText("Protect your transfers").waitFor();
  return page;
}

const lock = (page: Page) => page.getByText("Enter passcode to continue");

/** The window goes behind another one, or comes back. */
const setHidden = (page: Page, isHidden: boolean) =>
  page.evaluate(
    (state) => {
      Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    },
    isHidden ? "hidden" : "visible",
  );

journey(
  "the wallet locks: at start, when nobody uses it, after a long time away",
  async (scene) => {
    const page = await withPasscode(scene, "security");
    await page.getByRole("button", { name: "Skip" }).click();
    await page.getByText("Change Password").waitFor();

    await page.reload();
    await passSplash(page);
    await lock(page).waitFor();
    await scene.look(page, "locked");
    const field = page.getByRole("textbox", { name: "Enter Passcode" });
    await field.fill("271829");
    await page.getByText("Please input a valid Passcode").waitFor();
    await scene.look(page, "wrong");
    await page.clock.runFor(1000);
    await page.waitForFunction(() => document.querySelector("input")?.value === "");
    await page.keyboard.type(PASSCODE);
    await lock(page).waitFor({ state: "detached" });

    await page.getByText("Change Password").click();
    await page.getByText("Enter current password").waitFor();
    await page.keyboard.type("27");
    await page.clock.fastForward(14 * MINUTE);
    await page.keyboard.type("1");
    await page.clock.fastForward(14 * MINUTE);
    if (await lock(page).isVisible()) throw new Error("The wallet locks while it is in use.");
    await page.clock.fastForward(MINUTE);
    await lock(page).waitFor();
    await page.keyboard.press("Escape");
    await field.fill(PASSCODE);
    await lock(page).waitFor({ state: "detached" });
    await page.getByText("Enter current password").waitFor();

    await setHidden(page, true);
    await page.clock.fastForward(9 * MINUTE);
    await setHidden(page, false);
    if (await lock(page).isVisible()) throw new Error("A short time away locks the wallet.");
    await setHidden(page, true);
    await page.clock.fastForward(10 * MINUTE);
    await setHidden(page, false);
    await lock(page).waitFor();
  },
);

journey("a code and a passkey of another device stand before the settings", async (scene) => {
  const page = await withPasscode(scene, "security");
  const browser = await scene.context.newCDPSession(page);
  await browser.send("WebAuthn.enable");
  await browser.send("WebAuthn.addVirtualAuthenticator", {
    options: {
      protocol: "ctap2",
      transport: "cable",
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });

  await page.getByRole("button", { name: "Set up authenticator" }).click();
  const key = await page.getByText(/^([A-Z2-7]{4} ?){8}$/).textContent();
  const codeOf = async (step = 0) =>
    totpCode(key ?? "", totpCounter(await page.evaluate(() => Date.now())) + step);
  await scene.look(page, "authenticator");
  const used = await codeOf();
  await page.getByRole("textbox", { name: "Enter the 6-digit code" }).fill(used);
  await page.getByRole("button", { name: "Turn off authenticator" }).waitFor();
  await page.getByRole("button", { name: "Continue" }).click();

  await page.getByText("Two-factor authentication").click();
  await page.getByRole("button", { name: "Register passkey" }).click();
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("textbox").fill(PASSCODE);
  await sheet.getByText("Enter the code from your authenticator app").waitFor();
  await sheet.getByRole("textbox").fill(used);
  await sheet.getByText("This code was already used").waitFor();
  await scene.look(page, "used-code");
  await page.clock.runFor(1000);
  await sheet.getByRole("textbox").fill(await codeOf(1));
  await page.getByText("Registered", { exact: true }).waitFor();

  await page.getByRole("button", { name: "Turn off authenticator" }).click();
  await page.getByRole("button", { name: "Turn off", exact: true }).click();
  await sheet.getByRole("textbox").fill(PASSCODE);
  await scene.look(page, "passkey");
  await sheet.getByRole("button", { name: "Show QR code" }).click();
  await page.getByRole("button", { name: "Set up authenticator" }).waitFor();
  await scene.look(page, "passkey-only");
});
