/*
 * Runs one account through payments, a stake, a swap, a purchase, a card and a DApp on the local
 * network, then checks what survives a rename and a deletion. The steps build on each other:
 * amounts spent early are what the home, order and card screens must show near the end, so
 * changing one amount changes later expectations. The scene's `control` object plays the outside
 * world, paying the account, mining blocks and reporting what was received. The vault is read just
 * before and after the deletion, so the final check compares it with a vault that did hold keys.
 */
import type { Page } from "playwright-core";
import { createTestWallet } from "../localnet/testWallet";
import { EMAIL, openCardTab, signIn } from "./cardHolder";
import { sendRequest, confirmRequest, connect, openDapp, SHIELDED_MS } from "./dappUser";
import { journey } from "./journey";
import { openAndUnlock, savedAccount, waitForWallets, readVaultIds } from "./savedState";
import { passSplash } from "./scene";
import {
  deleteAccount,
  expectEqual,
  PASSCODE,
  press,
  see,
  typeCode,
  typeInto,
  unlock,
} from "./user";

/**
 * `0x` and forty digits make a well-formed 20-byte address. It's only ever a recipient here, so no
 * wallet has to exist for it.
 */
const STRANGER = `0x${"5".repeat(40)}`;

/** The final confirmation of a payment, with the passcode. */
async function confirm(page: Page) {
  await press(page, "Continue");
  await press(page, "Confirm");
  await typePasscode(page);
}
/**
 * Takes the last match, since more than one passcode field can be in the page at once and a
 * locator with several matches would fail.
 */
const typePasscode = (page: Page) =>
  typeCode(page.getByRole("textbox", { name: "Enter Passcode" }).last(), PASSCODE);

/**
 * The name must match exactly, or a tab whose name merely contains this text would match too.
 */
const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();
/**
 * The filter leaves out fields with the same name that are in the page but hidden.
 */
const type = (page: Page, field: string, text: string) =>
  typeInto(page.getByRole("textbox", { name: field, exact: true }).filter({ visible: true }), text);

journey(
  "an account that used most features keeps its data when renamed, and leaves no keys behind when deleted",
  async (scene) => {
    const { network, screenshot } = scene;
    const { buy, card, mainChain, merchant, swapRelay } = network.control;
    const ada = await savedAccount(scene, "Ada");
    mainChain.pay({ to: ada.shortAddress, asset: "DOLV", amount: "100000" });
    mainChain.mine({ blocks: 3 });
    // This uses the same email address as `signIn` below, so the card account must exist before
    // the card tab is used.
    card.account({ email: EMAIL, isChecked: true, cards: [{}] });
    const { shortAddress: friend } = await createTestWallet(network);
    const page = await openAndUnlock(scene, [ada]);

    // The main chain
    await press(page, "Send");
    await typeInto(page.getByLabel("Recipient's address"), friend);
    await typeInto(page.getByLabel("Amount of KELV"), "1.5");
    await press(page, "Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to home");
    mainChain.mine({ blocks: 3 });

    // A merchant's order
    const { id: order, link } = merchant.order({ currency: "TOVI", amount: "12.5" });
    // The function runs in the browser and can't see this scope, so the link is passed as an
    // argument. Encoding it keeps characters such as `&` in the link from being read as part of
    // the hash's own syntax.
    await page.evaluate((text) => {
      location.hash = `link=${encodeURIComponent(text)}`;
    }, link);
    await press(page, "Confirm Payment");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to home");
    mainChain.mine({ blocks: 3 });

    // Vexa
    await openTab(page, "Vexa");
    // The incoming 1.00 must have arrived before 0.1 of it can be sent. The pattern has no end
    // because the button's name goes on after the amount.
    await page.getByRole("button", { name: /^Transfer \+1\.00/ }).waitFor();
    await press(page, "Send");
    await typeInto(page.getByLabel("Recipient's address"), STRANGER);
    await typeInto(page.getByLabel("Amount of VEXA"), "0.1");
    await press(page, "Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");

    // A stake
    await openTab(page, "Zovid & Ivuv");
    await press(page, "Staking");
    await type(page, "Stake Amount", "1000");
    await press(page, "Confirm Stake");
    await see(page, "Stake successful!");
    await press(page, "Back");

    // One of the other chains
    await openTab(page, "Other Assets");
    await press(page, "Send");
    await press(page, "Select Asset...");
    await page.getByRole("button", { name: "ETH Ethereum" }).click();
    await typeInto(page.getByLabel("Recipient's address"), STRANGER);
    await typeInto(page.getByLabel("Amount of ETH"), "0.25");
    // Waits for the network fee to be shown before sending.
    await see(page, /Gwei/);
    await press(page, "Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");

    // A swap that's still in progress at the end, and a purchase
    await openTab(page, "Norvane");
    // Must come before the swap is made: the checks after the rename look for "USDT → TOVI" as a
    // swap that hasn't finished.
    swapRelay.change({ pause: 86_400_000 });
    await press(page, "Buy/Swap");
    await see(page, "Balance: 1,000 USDT");
    await type(page, "You pay", "60");
    await press(page, "Buy TOVI");
    // The swap is expected to go through without a passcode, so these steps are written out
    // instead of calling `confirm`, which would type one.
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, "Receiving TOVI");
    await press(page, "Back");
    await press(page, "Buy/Swap");
    await page.getByRole("tab", { name: "KELV" }).click();
    await type(page, "You pay", "20");
    await press(page, "Buy KELV");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");
    // If there's no purchase, `bought` is undefined, and the count at the end becomes 0 instead of
    // failing on a missing id.
    const [bought] = buy.orders();

    // The card
    await openCardTab(page);
    await signIn(scene, page, EMAIL);
    await press(page, "Top up");
    await type(page, "Top-up amount (Tovi)", "50");
    // The search is limited to the dialog. `confirm` then presses another "Continue", on the
    // summary that follows.
    await page.getByRole("dialog").getByRole("button", { name: "Continue" }).click();
    await see(page, "You Send");
    await confirm(page);
    await see(page, "Transaction Submitted");
    mainChain.mine({ blocks: 3 });
    await press(page, "Back to home");
    await see(page, "$50.00");

    // A DApp
    await openTab(page, "Norvane");
    await press(page, "Settings");
    await press(page, "DApps");
    const dapp = await openDapp(scene);
    await connect(dapp, page);
    await page.waitForTimeout(SHIELDED_MS);
    await press(page, "Approve");
    await sendRequest(dapp, "personal_sign");
    await confirmRequest(page, "Sign");
    // The DApp shows this once the signature has come back to it, so its page mustn't be closed
    // earlier.
    await dapp.getByText(/^Signer/).waitFor();
    await dapp.close();

    // The data is still there after the account is renamed.
    await waitForWallets(page, "Ada");
    // `goto` loads a new document, so whatever the app held only in memory is gone. That's why the
    // splash screen and the unlocking come again, here and after the next `goto`.
    await page.goto("/accountDetails");
    await passSplash(page);
    await unlock(page);
    await typeInto(page.getByRole("textbox", { name: "Account name" }), "Countess");
    await press(page, "Save");
    await see(page, "Save changes successfully");
    await page.goto("/");
    await passSplash(page);
    await unlock(page);
    await page.getByRole("button", { name: "Countess, Select Account" }).waitFor();
    await see(page, "USDT → TOVI");
    // 1,500 minus the merchant's 12.50, the card's 50, and fees of 0.51.
    await see(page, "1,436.99");
    await screenshot(page, "home");
    await press(page, "Buy/Swap");
    await press(page, "Orders");
    await see(page, /^Buy .* TOVI$/);
    await page.getByRole("tab", { name: "Purchases" }).click();
    await see(page, /^Buy .* KELV$/);
    await screenshot(page, "orders");
    // The first "Back" leaves the orders, the second leaves the Buy/Swap page, which brings the
    // tabs back.
    await press(page, "Back");
    await press(page, "Back");
    await openTab(page, "Vexa");
    await page.getByRole("button", { name: /^Transfer -0\.10/ }).waitFor();
    await openTab(page, "Other Assets");
    await see(page, "USDT → TOVI");
    await screenshot(page, "other-assets");
    await openTab(page, "Zovid & Ivuv");
    await see(page, "1,000 WKELV");
    await openTab(page, "Card");
    await see(page, "$50.00");
    // Both counts must be exactly 1: 0 means that a payment got lost, and 2 that it was sent
    // twice.
    const payments = merchant.look({ id: order }).payments.length;
    const paid = bought ? (await buy.payments({ id: bought.id })).length : 0;
    if (payments !== 1 || paid !== 1)
      throw new Error(
        `The merchant's order was paid ${payments} times, and the purchase ${paid} times.`,
      );

    // Keys for connections to DApps belong to the device, not to an account.
    const readRemainingIds = async () =>
      (await readVaultIds(page)).filter((id) => !id.startsWith("wc:"));
    // An id's kind is the part before its first colon. The set reduces several keys of one kind to
    // a single entry.
    const kinds = new Set((await readRemainingIds()).map((id) => id.split(":")[0]));
    expectEqual("Kinds of keys in the vault", [...kinds], ["kelv", "oa", "vexa"]);
    await openTab(page, "Norvane");
    await deleteAccount(page, "Countess");
    await see(page, "Welcome to");
    // The welcome screen can appear before the vault is empty, so this polls: up to 50 waits of
    // 100 ms, about five seconds, before it gives up.
    for (let attempt = 0; (await readRemainingIds()).length > 0; attempt += 1) {
      if (attempt === 50)
        throw new Error(
          `The deleted account left secrets in the vault: ${(await readVaultIds(page)).join(", ")}`,
        );
      await page.waitForTimeout(100);
    }
  },
);
