/*
 * Walks a user through creating, importing and upgrading accounts, with at least one failure in
 * each journey. A fault is queued on the scene's network control, the next action runs into it,
 * the message is checked, and a retry must then succeed. The fault has to be queued before the
 * action that sends the request. Loading a page afresh separates what the wallet has saved from
 * what it only held in memory. The last journey also reads the local chain, because the screen
 * alone can't prove that a payment was sent just once.
 */
import type { Page } from "playwright-core";
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import { verifyPhrase, openAccountForm, readPhrase } from "./newcomer";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash } from "./scene";
import {
  confirm,
  enterPasscode,
  expectEqual,
  PASSCODE,
  press,
  see,
  typeCode,
  typeInto,
} from "./user";

/**
 * Loads the path as a new document, which drops everything that the app held in memory, so
 * whatever shows up afterwards was saved. The passcode has to be typed again each time.
 */
async function restartApp(page: Page, path: string) {
  await page.goto(path);
  await passSplash(page);
  await typeCode(page.getByRole("textbox", { name: "Enter Passcode" }), PASSCODE);
}

journey("a new user can create an account, even if the first attempts fail", async (scene) => {
  const { screenshot, network } = scene;
  const page = await scene.open();
  await openAccountForm(scene, page, /don't have/);
  await screenshot(page, "form");

  // Shared by both rounds of the first journey, since the restart in between empties the form and
  // the name has to be typed again.
  const create = async () => {
    await typeInto(page.getByRole("textbox", { name: "Name" }), "Savings");
    await page.keyboard.press("Enter");
    await enterPasscode(page);
  };
  network.control.next({ method: "kelvsnp_generate", status: 503 });
  await create();
  await see(page, "Failed to create account.");
  await screenshot(page, "not-created");
  await press(page, "Try Again");
  await readPhrase(page);

  // Until the phrase has been verified, it's only in memory, so after a restart, the user gets a new one.
  await restartApp(page, page.url());
  await press(page, /don't have/);
  await create();
  const words = await readPhrase(page);
  await screenshot(page, "phrase");
  await page.getByRole("checkbox").click();
  await press(page, "Continue");
  const pressEnter = () => page.keyboard.press("Enter");
  await verifyPhrase(page, () => "wrong", pressEnter);
  await see(page, "Incorrect word");
  // Looks for the first word as the whole text of an element, so "<b>word</b>" matches but a
  // longer text that merely contains the word doesn't. This matters because a screen that is only
  // covered by the next one would still be in the document.
  if ((await page.content()).includes(`>${words[0]}<`)) {
    throw new Error("The recovery phrase is still in the page under the next screen.");
  }
  await screenshot(page, "wrong-words");
  await press(page, /View Recovery Secret Again/);
  await press(page, "Continue");

  // Both queued failures have to be used up before "Verify" is pressed again, or that attempt
  // would fail as well.
  network.control.next({ method: "kelvsnp_onBoarding", status: 503, times: 2 });
  // Positions count from 1 and the array from 0, so position 3 takes `words[2]`. The capitals and
  // the spaces around each word check that the comparison ignores both.
  await verifyPhrase(page, (position) => ` ${words[position - 1]?.toUpperCase()} `);
  await page.clock.fastForward(5000);
  await see(page, "Failed to create account.");
  await screenshot(page, "not-registered");
  await press(page, "Verify");
  await see(page, "Account created.");
  await screenshot(page, "created");
  await press(page, "Done");

  await see(page, "1,000.00");
  await restartApp(page, "/accountDetails");
  await see(page, "Synced");
  await screenshot(page, "details");
});

journey("a recovery phrase restores the account in another browser", async (scene) => {
  const { screenshot, network } = scene;
  const { keys, shortAddress } = await createTestWallet(network);
  const page = await scene.open();
  await openAccountForm(scene, page, /already have/);
  await screenshot(page, "form");
  await typeInto(page.getByRole("textbox", { name: "Name" }), "Ada");
  const phrase = page.getByRole("textbox", { name: /Recovery Secret/ });
  await typeInto(phrase, "zoo zoo zoo");
  await press(page, "Import");
  await see(page, "Invalid private key or recovery secret.");
  await screenshot(page, "invalid");

  // Joined with commas here and with plain spaces in the legacy journey, so the two journeys cover
  // both ways of separating the words.
  await typeInto(phrase, (keys.mnemonic as string[]).join(", "));
  network.control.next({ path: "/nns/", status: 503 });
  await press(page, "Import");
  await enterPasscode(page);
  await see(page, "Failed to import account.");
  await screenshot(page, "not-registered");
  // The passcode isn't entered again: the retry has to go on with what the user has already
  // confirmed.
  await press(page, "Try Again");
  await see(page, "1,000.00");
  await see(page, shortAddress.slice(-4));
});

journey("a legacy phrase's accounts can be reviewed before the import", async (scene) => {
  const { screenshot, network } = scene;
  const { keys } = await createTestWallet(network);
  const page = await scene.open();
  await openAccountForm(scene, page, /already have/);
  await typeInto(page.getByRole("textbox", { name: "Name" }), "Old");
  const phrase = page.getByRole("textbox", { name: /Recovery Secret/ });
  await typeInto(phrase, (keys.mnemonic as string[]).join(" "));
  await page.getByRole("radio", { name: "Import as a legacy account" }).click();
  await press(page, "Import");
  await see(page, "Old-4");
  await screenshot(page, "review");

  network.control.next({ method: "kelvsn_userOnboarding", status: 500 });
  await press(page, "Confirm accounts");
  await enterPasscode(page);
  await see(page, "Failed to create account.");
  await screenshot(page, "not-imported");
  await press(page, "Try Again");
  await see(page, "Account imported.");
  await screenshot(page, "imported");
  await press(page, "Done");
  await see(page, "Old-0");
});

journey(
  "an account from an older version can be upgraded after a failure, and its pending payment isn't repeated",
  async (scene) => {
    const { screenshot, network } = scene;
    const ada = await savedAccount(scene, "Ada", { pseudonymShortAddressLegacy: undefined });
    const { pseudonymShort: shortAddress, pseudonym: kelvAddress } = ada.address;
    // Puts the account's pseudonym addresses in the places of its main ones and keeps all its
    // other fields, which makes the wallet ask for the upgrade.
    const old = { ...ada, userID: shortAddress, shortAddress, kelvAddress };
    const { shortAddress: recipient } = await createTestWallet(network);
    const page = await openWithStorage(scene, { "user-storage": userStorage([old]) });
    const pay = async () => {
      await press(page, "Send");
      await typeInto(page.getByLabel("Recipient's address"), recipient);
      await typeInto(page.getByLabel("Amount of KELV"), "1.5");
      await press(page, "Send");
      await confirm(page);
    };
    await see(page, "Account Upgrade Required");
    await screenshot(page, "ready");
    network.control.next({ method: "kelvsnp_generateFromMnemonic", status: 503 });
    await press(page, "Upgrade Account");
    await see(page, "Upgrade failed.");
    await press(page, "Detail Information");
    await screenshot(page, "failed");
    await press(page, "Back");
    await see(page, "1,000.00");
    // The request gets no answer, but the payment still reaches the chain, as the count at the end
    // shows. The wallet therefore can't tell whether it succeeded.
    network.control.next({ method: "kelvsnp_txSend", drop: true });
    await pay();
    await see(page, "Transaction still under processing");

    await page.goto("/accountDetails");
    await passSplash(page);
    await press(page, "Upgrade Account");
    await see(page, "Account upgraded successfully!");
    await screenshot(page, "upgraded");
    await press(page, "Close");
    // 1,000 less the payment of 1.5 and a fee of 0.02 is 998.48, so the first payment has been
    // deducted before the same one is tried again.
    await see(page, "998.48");
    await pay();
    await see(page, "This transfer may already be processed.");
    // Amounts on the chain are whole numbers with seven decimals, so 1.5 becomes 15000000. The
    // filter leaves out transfers of other amounts to the same address.
    const paid = network.control.mainChain
      .payments({ address: recipient })
      .filter(({ amount }) => amount === "15000000");
    expectEqual("Payments that arrived", paid.length, 1);
  },
);
