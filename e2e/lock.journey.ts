/*
 * Drives the wallet in a browser to check when it locks, what a locked page gives away, and what
 * is asked before a second factor changes. Two journeys start from setPasscode, the other from a
 * saved account. The page's clock is moved by hand, so minutes of inactivity pass at once, and the
 * same clock supplies the time for authenticator codes. Steps build on each other: after a lock,
 * the passcode then in force must be entered before the journey can go on.
 */
import type { Page } from "playwright-core";
import { totpCode, totpCounter } from "../src/security/verify/totp";
import { journey } from "./journey";
import { openAndUnlock, openWithStorage, savedAccount } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { expectEqual, PASSCODE, press, see, typeCode } from "./user";

const MINUTE = 60_000;

/** Opens the wallet of a user who has just set a passcode for a first account, and is offered a second factor. */
async function setPasscode(scene: Scene): Promise<Page> {
  const state = { isFinishStepIntroduction: true, isIntroductionLangSetup: true };
  const page = await openWithStorage(scene, { "app-settings-storage": JSON.stringify({ state }) });
  await press(page, /don't have/);
  await see(page, "Create Passcode");
  await scene.screenshot(page, "create");
  await page.keyboard.type(PASSCODE);
  // Typing goes to whatever has focus, so the second passcode must wait for this heading. Without
  // the wait, its digits could land in the first field.
  await see(page, "Confirm Passcode");
  await page.keyboard.type(PASSCODE);
  await see(page, "Protect your transfers");
  return page;
}

async function openSecurity(page: Page) {
  await press(page, "Settings");
  await press(page, "Security");
}

const lockScreen = (page: Page) => page.getByText("Enter passcode to continue");

async function unlock(page: Page, passcode = PASSCODE) {
  await typeCode(page.getByRole("textbox", { name: "Enter Passcode" }), passcode);
  await lockScreen(page).waitFor({ state: "detached" });
}

/** As if the window went behind another one, or came back. */
const setVisibility = (page: Page, state: "hidden" | "visible") =>
  page.evaluate((value) => {
    // An own property hides the browser's getter on the prototype. It must be configurable, or the
    // second call would throw when it redefines it. The browser fires no event for such a change,
    // so the next line sends one.
    Object.defineProperty(document, "visibilityState", { value, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }, state);

journey(
  "the wallet locks at startup, after inactivity, and after a long time in the background",
  async (scene) => {
    const page = await setPasscode(scene);
    await page.reload();
    await passSplash(page);
    await lockScreen(page).waitFor();
    await scene.screenshot(page, "locked");
    const field = page.getByRole("textbox", { name: "Enter Passcode" });
    await typeCode(field, "271829");
    await see(page, "Please input a valid Passcode");
    await scene.screenshot(page, "wrong");
    await page.clock.runFor(1000);
    await page.waitForFunction(() => document.querySelector("input")?.value === "");
    await unlock(page);

    await openSecurity(page);
    await press(page, "Change Password");
    await see(page, "Enter current password");
    // The key press between the two waits restarts the countdown: 28 minutes after the unlocking,
    // only 14 have passed since the last input, so the wallet must stay open. One more minute
    // makes 15, and it must lock.
    await page.clock.fastForward(14 * MINUTE);
    await page.keyboard.type("2");
    await page.clock.fastForward(14 * MINUTE);
    if (await lockScreen(page).isVisible())
      throw new Error("The wallet locked while it was in use.");
    await page.clock.fastForward(MINUTE);
    await lockScreen(page).waitFor();
    await page.keyboard.press("Escape");
    await unlock(page);

    const newPasscode = "314159";
    for (const [step, passcode] of [
      ["Enter current password", PASSCODE],
      ["Enter new password", newPasscode],
      ["Confirm new password", newPasscode],
    ] as const) {
      await typeCode(page.getByRole("textbox", { name: step }), passcode);
    }
    await see(page, "Two-factor authentication");

    await setVisibility(page, "hidden");
    await page.clock.fastForward(9 * MINUTE);
    await setVisibility(page, "visible");
    if (await lockScreen(page).isVisible())
      throw new Error("The wallet locked after only nine minutes in the background.");
    await setVisibility(page, "hidden");
    await page.clock.fastForward(10 * MINUTE);
    await setVisibility(page, "visible");
    await lockScreen(page).waitFor();
    // The passcode was changed above, so the default argument would be wrong here. Passing the new
    // one also shows that the change reached the lock screen.
    await unlock(page, newPasscode);
  },
);

journey(
  "a locked page doesn't contain the recovery phrase, and printing it doesn't show what is locked",
  async (scene) => {
    const ada = await savedAccount(scene, "Ada");
    const phrase = ada.mnemonic.join(" ");
    const page = await openAndUnlock(scene, [ada]);
    await press(page, "Settings");
    await press(page, "Backup");
    await unlock(page);
    await see(page, phrase);

    await page.clock.fastForward(15 * MINUTE);
    await lockScreen(page).waitFor();
    await scene.screenshot(page, "locked");
    // The HTML includes elements that CSS hides, so covering the phrase with a lock screen isn't
    // enough: it has to be gone from the document.
    if ((await page.content()).includes(phrase))
      throw new Error("The locked page contains the recovery phrase.");
    expectEqual("Title of the locked page", await page.title(), "Norvane Wallet");
    // innerText leaves out what the print styles hide, so it shows what would reach the paper. The
    // word Copy stands for the backup page behind the lock.
    await page.emulateMedia({ media: "print" });
    const printed = await page.locator("body").innerText();
    if (printed.includes("Copy"))
      throw new Error(`Printing the locked page shows its content:\n${printed}`);
    await unlock(page);
    await see(page, phrase);
    await page.waitForFunction(() => document.title.startsWith("Backup"));
  },
);

journey(
  "changing the second factors requires the passcode plus a code or another device's passkey",
  async (scene) => {
    const page = await setPasscode(scene);
    const browser = await scene.context.newCDPSession(page);
    await browser.send("WebAuthn.enable");
    // This plays the other device: it confirms presence and user verification by itself, so
    // passkey requests finish without a person. CDP sessions work only in Chromium.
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

    await press(page, "Set up authenticator");
    const key = await page.getByText(/^([A-Z2-7]{4} ?){8}$/).textContent();
    // The page's clock may differ from the real one, so its time decides the counter. Step 0 gives
    // the current code and step 1 the one after it.
    const codeOf = async (step: number) =>
      totpCode(key ?? "", totpCounter(await page.evaluate(() => Date.now())) + step);
    await scene.screenshot(page, "authenticator");
    const usedCode = await codeOf(0);
    await typeCode(page.getByRole("textbox", { name: "Enter the 6-digit code" }), usedCode);
    await page.getByRole("button", { name: "Turn off authenticator" }).waitFor();
    await press(page, "Continue");
    await press(page, "Back");

    await openSecurity(page);
    await press(page, /^Two-factor authentication/);
    await press(page, "Register passkey");
    const sheet = page.getByRole("dialog");
    await typeCode(sheet.getByRole("textbox"), PASSCODE);
    await sheet.getByText("Enter the code from your authenticator app").waitFor();
    // This code already turned the authenticator on. It must be refused now even if its time
    // hasn't run out, while the next step's code, unused so far, is accepted below.
    await typeCode(sheet.getByRole("textbox"), usedCode);
    await sheet.getByText("This code was already used").waitFor();
    await scene.screenshot(page, "used-code");
    await page.clock.runFor(1000);
    await typeCode(sheet.getByRole("textbox"), await codeOf(1));
    await page.getByText("Registered", { exact: true }).waitFor();

    await press(page, "Turn off authenticator");
    await page.getByRole("button", { name: "Turn off", exact: true }).click();
    await typeCode(sheet.getByRole("textbox"), PASSCODE);
    await sheet.getByRole("button", { name: "Show QR code" }).waitFor();
    await scene.screenshot(page, "passkey");
    await press(page, "Show QR code");
    await page.getByRole("button", { name: "Set up authenticator" }).waitFor();
    await scene.screenshot(page, "passkey-only");
  },
);
