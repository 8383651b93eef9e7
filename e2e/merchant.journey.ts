/*
 * Checks payments started from a shop's link, on a local network where the journeys control the
 * chain, the merchant's answers and the wallet's clock. openForShopping opens a wallet with two
 * accounts and returns its page with two shortcuts: follow hands a link to the running wallet, and
 * pay confirms the payment shown. The journeys then compare what the wallet displays with what the
 * merchant recorded, so that an order is paid and reported once even after a reload, a failed
 * notification or a second attempt.
 */
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { press, scan, see, typeInto } from "./user";

/** Opens a wallet for paying the local network's shop. */
async function openForShopping(scene: Scene, saved: Record<string, string> = {}) {
  const accounts = await Promise.all(["Ada", "Bo"].map((name) => savedAccount(scene, name)));
  const page = await openWithStorage(scene, { "user-storage": userStorage(accounts), ...saved });
  const { merchant, mainChain } = scene.network.control;
  return {
    page,
    merchant,
    mainChain,
    /** Opens a payment link the way the shop's page does. */
    follow: (link: string) =>
      page.evaluate((text) => {
        // Changing the hash reaches the running wallet without loading the page anew. Encoding
        // keeps the link's own & and = inside this one value. An equal hash raises no event, so
        // following the same link twice needs the hash to have changed in between.
        location.hash = `link=${encodeURIComponent(text)}`;
      }, link),
    pay: async () => {
      await press(page, "Confirm Payment");
      await press(page, "Continue");
      await press(page, "Confirm");
    },
  };
}

journey(
  "an order is paid through the shop's link, and the shop's page shows the payment",
  async (scene) => {
    const { page, merchant, mainChain, follow, pay } = await openForShopping(scene);
    // 86,400 seconds are a day, so no block should come by itself while the journey runs, and mine
    // decides when the payment gets into one.
    mainChain.change({ network: "main", blockSeconds: 86_400 });
    const shop = await scene.context.newPage();
    await shop.goto("/net/merchant");
    await typeInto(shop.getByLabel("Amount"), "2.5");
    await shop.getByRole("button", { name: "Order" }).click();
    const address = await shop.getByLabel("Link").inputValue();
    await scene.screenshot(shop, "shop");
    // follow encodes the link again, so it must be decoded here. Otherwise %3D would arrive as
    // %253D.
    const link = decodeURIComponent(address.split("#link=")[1] ?? "");

    await follow(link);
    await see(page, "Pay to");
    await see(page, "2.5 KELV");
    await scene.screenshot(page, "review");
    await pay();
    await see(page, "Transaction Submitted");
    await scene.screenshot(page, "result");
    mainChain.mine({ blocks: 1 });
    await shop.frameLocator("iframe").getByText("Paid. Thank you!").waitFor();

    await press(page, "Back to home");
    await follow(link);
    await see(page, "The transfer was sent.");
    await see(page, "The merchant received the transaction details.");
    await scene.screenshot(page, "again");
    const id = link.match(/Order\+(M-\w+)/)?.[1] ?? "";
    const { payments, notices } = merchant.look({ id });
    if (payments.length !== 1 || notices.length !== 1)
      throw new Error("The merchant didn't get exactly one payment and one notification.");
  },
);

journey(
  "reloading the page during a payment doesn't pay the order twice, and another account can't pay it either",
  async (scene) => {
    const { page, merchant, mainChain, follow, pay } = await openForShopping(scene);
    mainChain.change({ network: "main", blockSeconds: 86_400 });
    const { id, link } = merchant.order({ currency: "TOVI", amount: "12.5" });
    await press(page, /Scan/);
    await scan(page, link);
    await see(page, "12.5 TOVI");
    // The payment reaches the merchant, but the answer to the wallet is held back for five
    // seconds. The reload happens in that gap, so the wallet can't know whether the transfer
    // succeeded.
    scene.network.control.next({ method: "kelvsnp_txSend", delay: 5000 });
    await pay();
    while (merchant.look({ id }).payments.length === 0) await page.waitForTimeout(50);
    await page.reload();
    await passSplash(page);
    while (merchant.look({ id }).notices.length === 0) await page.waitForTimeout(50);
    mainChain.mine({ blocks: 1 });
    await follow(link);
    await see(page, "The transfer result is uncertain.");
    await scene.screenshot(page, "uncertain");
    await press(page, "Back");
    await press(page, "Ada, Select Account");
    await page.getByRole("button", { name: /^Bo, KELV/ }).click();
    await follow(link);
    await see(page, "This order already has a payment or needs review.");
    await scene.screenshot(page, "second-account");
    const { state, payments, notices } = merchant.look({ id });
    const [notice] = notices;
    // The notice must say unknown, since the reload cut off the answer. With no notice at all, ?.
    // gives undefined, and the error below reports the order's state instead of a TypeError.
    if (state !== "completed" || payments.length !== 1 || notice?.outcome !== "unknown") {
      throw new Error(`Unexpected order state: ${JSON.stringify({ state, payments, notices })}`);
    }
  },
);

journey(
  "a failed merchant notification is retried after a reload, and no sooner than the merchant asks",
  async (scene) => {
    const { page, merchant, follow, pay } = await openForShopping(scene);
    const { next, calls } = scene.network.control;
    const { id, link } = merchant.order();
    const countNotices = () => calls({ path: "/submitted" }).length;
    next({ path: "/submitted", status: 503 });
    await follow(link);
    await pay();
    await see(page, "Transaction Submitted");
    while (countNotices() < 1) await page.waitForTimeout(50);
    await page.reload();
    await passSplash(page);
    // This must be set before the clock runs, because the next attempt is the one that should be
    // told to wait 120 seconds.
    merchant.answerNext({ retryAfter: 120 });
    await page.clock.runFor(5000);
    while (countNotices() < 2) await page.waitForTimeout(50);
    await follow(link);
    await see(page, "Merchant notification is pending.");
    const retry = page.getByRole("button", { name: "Retry notification" });
    if (await retry.isEnabled())
      throw new Error("The user can retry the notification sooner than the merchant asked.");
    await scene.screenshot(page, "pending");
    // With these 60 seconds and at most the five run before, the 120 are not over, so no third
    // request may come. Another 65 make at least 125 after the second request, and by then the
    // notice must get through.
    await page.clock.runFor(60_000);
    if (countNotices() !== 2)
      throw new Error("The wallet notified the merchant sooner than the merchant asked.");
    await page.clock.runFor(65_000);
    await see(page, "The merchant received the transaction details.");
    if (merchant.look({ id }).notices.length !== 1)
      throw new Error("The merchant wasn't notified exactly once.");
  },
);

journey(
  "links that can't be verified can't be paid, and another link hides a payment's confirmation but doesn't interrupt the payment",
  async (scene) => {
    // This is valid JSON, but its one record is empty. The wallet can't tell from it which orders
    // were paid, so even validLink has to be refused below.
    const damagedJournal = '{"version":1,"records":{"a":{}}}';
    const { page, merchant, follow } = await openForShopping(scene, {
      "pc-qr-payment-journal-v1": damagedJournal,
    });
    const { calls, next } = scene.network.control;
    const validLink = merchant.order().link;
    const plainLink = validLink.replace(/&pcQr.*$/, "");
    const expectRejected = async (link: string, reason: string) => {
      await follow(link);
      await see(page, reason);
      const button = page.getByRole("button", { name: "Confirm Payment" });
      if (await button.isEnabled())
        throw new Error(`A link that can't be verified can be paid: ${link}`);
      // Going back and waiting for the button to vanish keeps the next call from finding this
      // link's message or button, which matters because some reasons repeat.
      await press(page, "Back");
      await button.waitFor({ state: "detached" });
    };
    // JavaScript's Number would read 0x10 as 16, and 0.12345678 has eight decimals, one more than
    // KELV can hold.
    const withAmount = (amount: string) => plainLink.replace("amount=1.5", `amount=${amount}`);
    await expectRejected(withAmount("0x10"), "Unable to verify this order.");
    await expectRejected(withAmount("0.12345678"), "Unable to verify this order.");
    await expectRejected(plainLink.replace("kel010", "kel012"), "invalid");
    await expectRejected(
      validLink.replace(/merchantOrigin=.*$/, "merchantOrigin=https%3A%2F%2Fshop.example"),
      "Payment details do not match the order.",
    );
    await expectRejected(validLink, "Unable to verify this order.");
    await scene.screenshot(page, "home");
    const journal = await page.evaluate(
      () =>
        new Promise((resolve) => {
          const opening = indexedDB.open("norvane-storage");
          opening.onsuccess = () => {
            const reading = opening.result
              .transaction("records")
              .objectStore("records")
              .get("pc-qr-payment-journal-v1");
            reading.onsuccess = () => resolve(reading.result);
          };
        }),
    );
    if (journal !== damagedJournal) throw new Error("The damaged journal was overwritten.");
    // This check must come before the plain link is paid, because that payment is allowed to make
    // a transaction.
    if (calls({ method: "kelvsnp_txMake" }).length > 0)
      throw new Error("The wallet paid a link that can't be verified.");

    // The delay keeps the payment under way long enough for a second link to arrive in the middle
    // of it.
    next({ method: "kelvsnp_txSend", delay: 2000 });
    await follow(plainLink);
    await press(page, "Confirm Payment");
    await press(page, "Continue");
    const confirmation = page.getByRole("dialog");
    await confirmation.waitFor();
    await follow(withAmount("7"));
    await see(page, "7 KELV");
    await confirmation.waitFor({ state: "hidden" });
    await press(page, "Back");
    // The first payment's confirmation has to come back once the other link is closed, without
    // another press on Continue.
    await press(page, "Confirm");
    await see(page, "Please keep the app open");
    await follow(withAmount("7"));
    await see(page, "7 KELV");
    await press(page, "Back");
    await see(page, "Transaction Submitted");
  },
);
