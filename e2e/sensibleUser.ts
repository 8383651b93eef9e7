// What a sensible user does from a payment's summary on, and nothing else: he presses what the page offers, waits when
// it tells him to, tries again when nothing was paid, and looks at the history when it is unclear.
import type { Page } from "playwright-core";
import { englishCatalogue } from "../src/i18n/en-US/catalogue";
import type { TextKey } from "../src/i18n/keys";
import { touch } from "./user";

/** What the page says has become of the payment; nothing while it is under way. */
type Told = "paid" | "unpaid" | "unclear" | "nothing";

/** Where a page says several of these, the first one counts. */
const WORDS: Record<Exclude<Told, "nothing">, TextKey[]> = {
  unclear: [
    "wallet:send.transactionStillUnderProcessing",
    "wallet:sendProgress.receiptUnknownTitle",
    "wallet:sendProgress.gaslessAlreadyExecuted",
    "wallet:sendProgress.nonceConflictUnconfirmed",
    "otherAssets:send.transferGaslessStatusUnclear",
    "otherAssets:send.transferGaslessErrors.unknown",
    "otherAssets:send.transferGaslessErrors.timeout",
    "otherAssets:swap.gasless.errors.pollUnknown",
    "otherAssets:swap.nvtGas.errors.unknown",
  ],
  unpaid: [
    "wallet:transactionSummary.transactionFailed",
    "wallet:sendProgress.receiptExpiredTitle",
    "otherAssets:transactionResult.failed",
    "otherAssets:swap.autoSend.notSent",
    "otherAssets:swap.autoSend.retryHint",
    "otherAssets:swap.banner.expired",
  ],
  paid: [
    "wallet:send.transactionSubmitted",
    "otherAssets:transactionResult.bitcoinPending",
    "otherAssets:transactionResult.zcashPending",
    "navigation:screenTitle.otherAssetsSwapStatus",
  ],
};

/** In this order, as far as they can be pressed. */
const OFFERS: TextKey[] = [
  "common:confirm",
  "common:continue",
  "wallet:transactionSummary.tryAgain",
  "common:retry",
  "otherAssets:swap.nvtGas.checkStatus",
  "wallet:send.send",
  "otherAssets:send.feeUnavailable",
];
const LAST_WORD = OFFERS[0];
const WAYS_OUT: TextKey[] = [
  "wallet:send.backToHome",
  "otherAssets:transactionResult.backToWallet",
  "common:done",
  "common:back",
];
const MOST_TRIES = 3;
/** What follows a press may take a moment to show. */
const LOOK_MS = 3000;

function textOf(key: TextKey): string {
  const [namespace, path = ""] = key.split(":");
  const names = [namespace!, ...path.split(".")];
  return String(
    names.reduce<unknown>((all, name) => (all as Record<string, unknown>)[name], englishCatalogue),
  );
}

/** What the page tells, and in which words. */
export async function readPage(page: Page): Promise<{ told: Told; words: string }> {
  const text = await page.locator("#root").innerText();
  for (const [told, keys] of Object.entries(WORDS)) {
    const words = keys.map(textOf).find((one) => text.includes(one));
    if (words) return { told: told as Told, words };
  }
  return { told: "nothing", words: "" };
}

/** The first of these buttons that can be pressed. An open sheet covers all others. */
async function findButton(page: Page, keys: TextKey[]) {
  const sheet = page.getByRole("dialog").filter({ visible: true }).last();
  const ground = (await sheet.isVisible()) ? sheet : page;
  for (const key of keys) {
    const button = ground
      .getByRole("button", { name: textOf(key), exact: true, disabled: false })
      .filter({ visible: true })
      .last();
    if (await button.isVisible()) return { key, button };
  }
  return undefined;
}

export type Payer = {
  page: Page;
  /** How long he reads before his last word, in ms; when he is asked once more, he knows most of it. */
  readingMs: number;
  /** What the sheet said under his last "Confirm". */
  confirmedText?: string;
  /** In the history, after it had been unclear for a while: now he goes on as the page lets him. */
  hasLooked?: boolean;
  /** What he saw and pressed. */
  diary: string[];
};

/** Until the page tells how the payment has ended, or for so many ms. */
export async function continuePayment(payer: Payer, ms: number): Promise<Told> {
  const { page, diary } = payer;
  const begun = Date.now();
  let tries = 0;
  const note = (what: string) => diary.push(`${new Date().toISOString().slice(11, 19)} ${what}`);
  let told: Told = "nothing";
  while (Date.now() - begun < ms) {
    const now = await readPage(page);
    if (now.told !== told) note(`is told: ${now.told} (${now.words})`);
    ({ told } = now);
    if (told === "paid" || (told === "unpaid" && tries === MOST_TRIES)) return told;
    // Where a failure offers nothing else, the way leads over the summary.
    const hasFailed = told === "unpaid" || (told === "unclear" && payer.hasLooked);
    const offer = await findButton(page, hasFailed ? [...OFFERS, "common:back"] : OFFERS);
    if (
      told === "unclear" &&
      (hasFailed ? tries === MOST_TRIES : offer?.key !== "otherAssets:swap.nvtGas.checkStatus")
    )
      return told;
    if (offer) {
      if (offer.key === LAST_WORD) {
        await page.waitForTimeout(payer.readingMs);
        payer.readingMs = Math.min(payer.readingMs, LOOK_MS);
        // The terms may have changed, and the sheet is gone.
        if (!(await offer.button.isVisible())) continue;
        payer.confirmedText = await page.getByRole("dialog").last().innerText();
      }
      if (hasFailed) tries += 1;
      note(`presses ${textOf(offer.key)}`);
      // It may have gone while he was reaching for it.
      await touch(offer.button).catch(() => note("finds it gone"));
    }
    await page.waitForTimeout(offer ? LOOK_MS : 500);
  }
  return told;
}

/** Leaves the page by what it offers, or fails. */
export async function leave({ page }: Payer): Promise<void> {
  const way = await findButton(page, WAYS_OUT);
  if (!way) throw new Error("There is no way out.");
  await touch(way.button);
  for (let tries = 0; (await readPage(page)).told !== "nothing"; tries += 1) {
    if (tries === 20) throw new Error(`"${textOf(way.key)}" leads nowhere.`);
    await page.waitForTimeout(250);
  }
}
