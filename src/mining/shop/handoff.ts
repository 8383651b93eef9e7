// How a payment is handed back to the page that requested it. If possible, the page itself is told. Otherwise, it's
// loaded again at the order's return URL. The page replies with what it was told, including the ID of the attempt.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { secureOriginOf } from "@/payments/checkoutUrl";
import { isInKelv, paymentIdOf } from "@/payments/checkout/merchantCheck";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import { isProcessingPage } from "./processingPage";

export type MerchantPageHandoff = {
  record: MerchantPaymentRecovery;
  attemptId: string;
  provider: "kelv" | "tovi";
  /** Empty if the return URL has none. */
  paymentId: string;
  outcome: "submitted" | "unknown";
  locale: string;
  /** The return URL, with everything that the page must know. */
  url: string;
};

const LOCALES = ["zh", "ru", "es", "pt"];

/** The language in the page's URL, or the app's if it has none. English if the shop doesn't support it. */
export function merchantPageLocale(pageUrl: string, language: string): string {
  const own = URL.canParse(pageUrl) ? new URL(pageUrl).searchParams.get("locale") : null;
  const [short = ""] = (own || language).toLowerCase().split("-");
  return LOCALES.includes(short) ? short : "en";
}

export function createMerchantPageHandoff(
  record: MerchantPaymentRecovery,
  language: string,
  attemptId: string,
): MerchantPageHandoff {
  const { request, txHash, stage } = record;
  const outcome = stage === "submitted" ? "submitted" : "unknown";
  const locale = merchantPageLocale(request.returnUrl, language);
  const url = new URL(request.returnUrl);
  const values = { nvt_tx: txHash, nvt_status: outcome, app_return_attempt: attemptId };
  for (const [name, value] of Object.entries({ ...values, app_locale: locale })) {
    url.searchParams.set(name, value);
  }
  return {
    record,
    attemptId,
    provider: isInKelv(request) ? "kelv" : "tovi",
    paymentId: paymentIdOf(request) ?? "",
    outcome,
    locale,
    url: url.href,
  };
}

type Ordered = Pick<MerchantPageHandoff, "record" | "provider" | "paymentId">;

export const matchesMerchantDocument = (
  pageUrl: string,
  { record: { request }, provider, paymentId }: Ordered,
): boolean =>
  isProcessingPage(pageUrl, {
    merchantOrigin: request.merchantOrigin,
    orderId: request.orderId,
    provider,
    paymentId,
  });

const matchesHandoff = (message: unknown, type: string, handoff: MerchantPageHandoff): boolean => {
  const fields = fieldsOf(message);
  const { record, paymentId, attemptId } = handoff;
  return (
    fields.type === type &&
    fields.version === 1 &&
    fields.orderId === record.request.orderId &&
    fields.paymentId === paymentId &&
    fields.txid === record.txHash &&
    fields.attemptId === attemptId
  );
};
const isOfMerchant = (pageUrl: string, { record }: MerchantPageHandoff): boolean =>
  secureOriginOf(pageUrl) === record.request.merchantOrigin;
/**
 * On Android, the app learns only the origin of the page that sent a message. That's enough, since only a page that was
 * told about an attempt knows its ID.
 */
const isBareOrigin = (pageUrl: string, { record }: MerchantPageHandoff): boolean =>
  pageUrl === record.request.merchantOrigin;

export function isMerchantHintApplied(
  message: unknown,
  pageUrl: string,
  handoff: MerchantPageHandoff,
): boolean {
  if (!matchesHandoff(message, "CHECKOUT_PAYMENT_HINT_APPLIED", handoff)) return false;
  if (isBareOrigin(pageUrl, handoff)) return true;
  if (!matchesMerchantDocument(pageUrl, handoff)) return false;
  const shown = new URL(pageUrl).searchParams.get("nvt_tx");
  return shown === null || shown === handoff.record.txHash;
}

export const isMerchantHintRejected = (
  message: unknown,
  pageUrl: string,
  handoff: MerchantPageHandoff,
): boolean =>
  matchesHandoff(message, "CHECKOUT_PAYMENT_HINT_REJECTED", handoff) &&
  isOfMerchant(pageUrl, handoff);

export function isMerchantPageReady(
  message: unknown,
  pageUrl: string,
  handoff: MerchantPageHandoff,
): boolean {
  const { paymentId, attemptId, provider, record, url } = handoff;
  const isReadyMessage =
    paymentId !== "" && matchesHandoff(message, "CHECKOUT_PROCESSING_READY", handoff);
  if (!isReadyMessage || !isOfMerchant(pageUrl, handoff)) return false;
  if (isBareOrigin(pageUrl, handoff)) return true;
  const [shown, wanted] = [new URL(pageUrl), new URL(url)];
  const query = shown.searchParams;
  return (
    shown.pathname === wanted.pathname &&
    query.get(`${provider}_payment_id`) === paymentId &&
    query.get("nvt_tx") === record.txHash &&
    query.get("order_id") === wanted.searchParams.get("order_id") &&
    query.get("app_return_attempt") === attemptId
  );
}
