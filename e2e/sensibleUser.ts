// What a sensible user does, starting on a payment's summary: they press what the page offers, wait when told to,
// retry if nothing was paid, and check the history if the outcome is unclear.
import type { Page } from "playwright-core";
import { englishCatalogue } from "../src/i18n/en-US/catalog";
import type { TextKey } from "../src/i18n/keys";
import { tapOrClick } from "./user";

/** The payment's outcome as shown on the page. "nothing" while it's in progress. */
type ShownOutcome = "paid" | "unpaid" | "unclear" | "nothing";

/** If a page shows several of these, the first one counts. */
const OUTCOME_TEXTS: Record<Exclude<ShownOutcome, "nothing">, TextKey[]> = {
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

/** In order of preference. */
const PAYMENT_BUTTONS: TextKey[] = [
  "common:confirm",
  "common:continue",
  "wallet:transactionSummary.tryAgain",
  "common:retry",
  "otherAssets:swap.nvtGas.checkStatus",
  "wallet:send.send",
  "otherAssets:send.feeUnavailable",
];
const CONFIRM_BUTTON = PAYMENT_BUTTONS[0];
const EXIT_BUTTONS: TextKey[] = [
  "wallet:send.backToHome",
  "otherAssets:transactionResult.backToWallet",
  "common:done",
  "common:back",
];
const MAX_RETRIES = 3;
/** The page may take a moment to react to a press. */
const PRESS_DELAY_MS = 3000;

function textOf(key: TextKey): string {
  const [namespace, path = ""] = key.split(":");
  const names = [namespace!, ...path.split(".")];
  return String(
    names.reduce<unknown>((all, name) => (all as Record<string, unknown>)[name], englishCatalogue),
  );
}

/** The outcome shown on the page, and the message that says so. */
export async function readPage(page: Page): Promise<{ outcome: ShownOutcome; message: string }> {
  const text = await page.locator("#root").innerText();
  for (const [outcome, keys] of Object.entries(OUTCOME_TEXTS)) {
    const message = keys.map(textOf).find((one) => text.includes(one));
    if (message) return { outcome: outcome as ShownOutcome, message };
  }
  return { outcome: "nothing", message: "" };
}

/** The first of these buttons that's enabled. An open sheet covers all others. */
async function findButton(page: Page, keys: TextKey[]) {
  const sheet = page.getByRole("dialog").filter({ visible: true }).last();
  const container = (await sheet.isVisible()) ? sheet : page;
  for (const key of keys) {
    const button = container
      .getByRole("button", { name: textOf(key), exact: true, disabled: false })
      .filter({ visible: true })
      .last();
    if (await button.isVisible()) return { key, button };
  }
  return undefined;
}

export type Payer = {
  page: Page;
  /** How long the user reads before the final confirmation, in ms. If asked again, they read faster. */
  readingMs: number;
  /** The text of the sheet when the user last pressed "Confirm". */
  confirmedText?: string;
  /**
   * The outcome stayed unclear and the user has checked the history, so they continue with whatever the page offers.
   */
  hasCheckedHistory?: boolean;
  /** What the user saw and pressed. */
  diary: string[];
};

/** Continues until the page shows how the payment ended, for at most this many ms. */
export async function continuePayment(payer: Payer, ms: number): Promise<ShownOutcome> {
  const { page, diary } = payer;
  const startedAt = Date.now();
  let retries = 0;
  const note = (what: string) => diary.push(`${new Date().toISOString().slice(11, 19)} ${what}`);
  let outcome: ShownOutcome = "nothing";
  while (Date.now() - startedAt < ms) {
    const now = await readPage(page);
    if (now.outcome !== outcome) note(`sees: ${now.outcome} (${now.message})`);
    ({ outcome } = now);
    if (outcome === "paid" || (outcome === "unpaid" && retries === MAX_RETRIES)) return outcome;
    // If a failure offers no other button, the user goes back to the summary.
    const hasFailed = outcome === "unpaid" || (outcome === "unclear" && payer.hasCheckedHistory);
    const offer = await findButton(
      page,
      hasFailed ? [...PAYMENT_BUTTONS, "common:back"] : PAYMENT_BUTTONS,
    );
    if (
      outcome === "unclear" &&
      (hasFailed ? retries === MAX_RETRIES : offer?.key !== "otherAssets:swap.nvtGas.checkStatus")
    )
      return outcome;
    if (offer) {
      if (offer.key === CONFIRM_BUTTON) {
        await page.waitForTimeout(payer.readingMs);
        payer.readingMs = Math.min(payer.readingMs, PRESS_DELAY_MS);
        // The terms may have changed, which closes the sheet.
        if (!(await offer.button.isVisible())) continue;
        payer.confirmedText = await page.getByRole("dialog").last().innerText();
      }
      if (hasFailed) retries += 1;
      note(`presses ${textOf(offer.key)}`);
      // The button may have disappeared just before the press.
      await tapOrClick(offer.button).catch(() => note("finds the button gone"));
    }
    await page.waitForTimeout(offer ? PRESS_DELAY_MS : 500);
  }
  return outcome;
}

/** Leaves the page with one of its buttons, or throws. */
export async function leavePage({ page }: Payer): Promise<void> {
  const exit = await findButton(page, EXIT_BUTTONS);
  if (!exit) throw new Error("The payment's page has no button to leave it.");
  await tapOrClick(exit.button);
  for (let attempt = 0; (await readPage(page)).outcome !== "nothing"; attempt += 1) {
    if (attempt === 20) throw new Error(`"${textOf(exit.key)}" didn't leave the payment's page.`);
    await page.waitForTimeout(250);
  }
}
