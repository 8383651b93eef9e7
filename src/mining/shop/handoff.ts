// How a payment is given back to the page that has asked for it: at best the page itself is told, else it is loaded
// again at the order's return address. It answers with what it was told, and with the attempt's own id.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { secureOriginOf } from "@/payments/checkoutUrl";
import { isInKelv, paymentIdOf } from "@/payments/checkout/merchantCheck";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import { isProcessingPage } from "./processingPage";

export type MerchantPageHandoff = {
  record: MerchantPaymentRecovery;
  attemptId: string;
  provider: "kelv" | "tovi";
  /** Empty when the return address names none. */
  paymentId: string;
  outcome: "submitted" | "unknown";
  locale: string;
  /** The return address with all that the page has to know. */
  url: string;
};

const LOCALES = ["zh", "ru", "es", "pt"];

/** The language in which the page speaks; without one of its own, that of the app. */
export function merchantPageLocale(address: string, language: string): string {
  const own = URL.canParse(address) ? new URL(address).searchParams.get("locale") : null;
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
  address: string,
  { record: { request }, provider, paymentId }: Ordered,
): boolean =>
  isProcessingPage(address, {
    merchantOrigin: request.merchantOrigin,
    orderId: request.orderId,
    provider,
    paymentId,
  });

const speaksOf = (message: unknown, type: string, handoff: MerchantPageHandoff): boolean => {
  const said = fieldsOf(message);
  const { record, paymentId, attemptId } = handoff;
  return (
    said.type === type &&
    said.version === 1 &&
    said.orderId === record.request.orderId &&
    said.paymentId === paymentId &&
    said.txid === record.txHash &&
    said.attemptId === attemptId
  );
};
const isOfMerchant = (address: string, { record }: MerchantPageHandoff): boolean =>
  secureOriginOf(address) === record.request.merchantOrigin;
/** Android tells no more of who speaks. What is said must do: only a page that was told of an attempt has its id. */
const isOriginAlone = (address: string, { record }: MerchantPageHandoff): boolean =>
  address === record.request.merchantOrigin;

export function isMerchantHintApplied(
  message: unknown,
  address: string,
  handoff: MerchantPageHandoff,
): boolean {
  if (!speaksOf(message, "CHECKOUT_PAYMENT_HINT_APPLIED", handoff)) return false;
  if (isOriginAlone(address, handoff)) return true;
  if (!matchesMerchantDocument(address, handoff)) return false;
  const shown = new URL(address).searchParams.get("nvt_tx");
  return shown === null || shown === handoff.record.txHash;
}

export const isMerchantHintRejected = (
  message: unknown,
  address: string,
  handoff: MerchantPageHandoff,
): boolean =>
  speaksOf(message, "CHECKOUT_PAYMENT_HINT_REJECTED", handoff) && isOfMerchant(address, handoff);

export function isMerchantPageReady(
  message: unknown,
  address: string,
  handoff: MerchantPageHandoff,
): boolean {
  const { paymentId, attemptId, provider, record, url } = handoff;
  const isMeant = paymentId !== "" && speaksOf(message, "CHECKOUT_PROCESSING_READY", handoff);
  if (!isMeant || !isOfMerchant(address, handoff)) return false;
  if (isOriginAlone(address, handoff)) return true;
  const [shown, wanted] = [new URL(address), new URL(url)];
  const query = shown.searchParams;
  return (
    shown.pathname === wanted.pathname &&
    query.get(`${provider}_payment_id`) === paymentId &&
    query.get("nvt_tx") === record.txHash &&
    query.get("order_id") === wanted.searchParams.get("order_id") &&
    query.get("app_return_attempt") === attemptId
  );
}
