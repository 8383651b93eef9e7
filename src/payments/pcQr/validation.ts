// Fetches a QR order from the merchant and checks it against the QR code, the payer, and the wallet's own rules. Only
// an order that passes every check can be paid. If an order has expired, it can be paid with a new QR code. If the
// merchant doesn't accept payment for any other reason, the order stays blocked.
import { addressRegexOf, getNvtRecipientErrorKey } from "@/base/addresses/recipient";
import { API_TIMEOUT } from "@/base/config/constants";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { areAddressesEqual } from "@/contacts/addressRules";
import {
  DECIMAL_AMOUNT,
  PRINTABLE,
  type PaymentDeepLinkRequest,
  type PcQrSession,
} from "@/contacts/scanning/paymentLink";
import { secureOriginOf, resolveMiningCheckoutUrl } from "../checkoutUrl";
import { callMerchant } from "../merchantCall";
import {
  amountMismatchError,
  isSameAmount,
  isSameTransfer,
  subUnitsOf,
  type PaymentTransfer,
} from "../paymentTransfer";
import { orderError } from "../orderError";
import { assertPcQrContext, configurationOf, waitForPcQrConfiguration } from "./context";
import { JournalError, usePcQrPaymentStore } from "./journal";
import {
  isQuoteExpired,
  isConsistentQuote,
  isPayable,
  isPcQrPaymentLocked,
  isSameOrder,
  networkNameOf,
  pcQrPaymentKey,
  pcQrSessionSchema,
  pcQrSnapshotSchema,
  type PcQrContext,
  type PcQrPaymentRecord,
  type PcQrQuote,
  type PcQrSnapshot,
} from "./record";
import { tracePcQrPayment } from "./trace";

/** The token that the wallet will pay with. */
export type TokenDetails = { identifier: string; symbol: string; unitScale: number };

/**
 * 24 × 60 × 60 × 1000 milliseconds.
 */
const DAY_MS = 86_400_000;

/**
 * The notification token isn't part of the URL. `fetchSnapshot` sends it in a header.
 */
export const sessionUrl = ({ merchantOrigin, sessionId }: Omit<PcQrSession, "notificationToken">) =>
  `${merchantOrigin}/api/payment/qr-sessions/${sessionId}`;

/** The wallet only pays QR orders from one merchant, the miner shop. */
function assertTrusted(session: PcQrSession, context: PcQrContext): void {
  const config = configurationOf(context);
  const isSession = pcQrSessionSchema(session) && PRINTABLE.test(session.notificationToken);
  const trusted = resolveMiningCheckoutUrl(config?.miningPurchaseUrl);
  // Without a configuration, a well-formed session or a shop address, nothing can be compared, so
  // the order is unavailable. An origin that differs from the shop's counts as a changed order.
  if (!config || !isSession || !trusted) throw orderError("unavailable");
  if (secureOriginOf(trusted) !== session.merchantOrigin) throw orderError("changed");
}

/**
 * Lets the assertions, which throw, be used as conditions in `isCurrent`.
 */
const passes = (check: () => void): boolean => {
  try {
    check();
    return true;
  } catch {
    return false;
  }
};

/**
 * The address must have the format of the payer's network. For TOVI, it must also pass the rules
 * for token recipients.
 */
const canReceive = (address: string, context: PcQrContext, currency: string): boolean =>
  addressRegexOf(context.networkMode).test(address) &&
  (currency !== "TOVI" || !getNvtRecipientErrorKey(address));

/**
 * A KELV order needs no token. For TOVI, a wallet scale of 100 matches "100" in the quote and 1000
 * doesn't. Only the wallet's identifier is put in lower case, so the quote's must already be.
 */
const isTokenOf = (
  { currency, identifier, unitScale }: PcQrQuote,
  token: TokenDetails | undefined,
): boolean =>
  currency === "KELV" ||
  (token?.symbol.toUpperCase() === "TOVI" &&
    token.identifier.toLowerCase() === identifier &&
    Number.isSafeInteger(token.unitScale) &&
    String(token.unitScale) === unitScale);

/**
 * Compares the merchant's answer with the QR code and the wallet. The amount comes after the other
 * details and has its own error, so the user sees both figures when only the amount differs.
 */
function assertTerms(
  snapshot: PcQrSnapshot,
  request: PaymentDeepLinkRequest,
  context: PcQrContext,
  token: TokenDetails | undefined,
): void {
  const { quote, provider, notificationExpiresAt, readExpiresAt } = snapshot;
  const matchesRequest =
    snapshot.sessionId === request.pcQrSession?.sessionId &&
    quote.network === networkNameOf(context) &&
    quote.currency === request.tokenName &&
    provider === (request.tokenName === "KELV" ? "kelv" : "tovi") &&
    quote.memo === request.memo &&
    quote.identifier === request.identifier &&
    [quote.merchantAddress, request.to].every((to) => canReceive(to, context, quote.currency)) &&
    areAddressesEqual(quote.merchantAddress, request.to, "KELV") &&
    isTokenOf(quote, token) &&
    isConsistentQuote(snapshot) &&
    DECIMAL_AMOUNT.test(request.amount);
  if (!matchesRequest) throw orderError("changed");
  // With 10,000,000 sub-units to the coin, a link for 1.5 gives 15000000. Against a quote of
  // 20000000, the error names 2 and 1.5.
  if (subUnitsOf(request.amount, Number(quote.unitScale)) !== quote.amountRaw) {
    throw amountMismatchError(quote.amount, request.amount, quote.currency);
  }
  const end = Date.parse(quote.expiresAt);
  // For a quote ending at noon on the 1st, the notification window must end at noon on the 2nd and
  // the read window at noon on the 8th (UTC), to the millisecond. A date that can't be parsed
  // gives NaN, which equals nothing, so it fails as well.
  const areWindowsRight =
    Date.parse(notificationExpiresAt) - end === DAY_MS &&
    Date.parse(readExpiresAt) - end === 7 * DAY_MS;
  if (!areWindowsRight) throw orderError("changed");
}

/**
 * Returns the body unchecked; the caller has to put it through the schema. Whatever goes wrong,
 * the user gets "unavailable", while the trace in `finally` keeps the HTTP status.
 */
async function fetchSnapshot(session: PcQrSession, signal: AbortSignal): Promise<unknown> {
  let answer: HttpResponse | undefined;
  try {
    answer = await callMerchant(sessionUrl(session), {
      signal,
      headers: {
        "Cache-Control": "no-store, no-cache",
        Pragma: "no-cache",
        Authorization: `Bearer ${session.notificationToken}`,
      },
    });
    return answer.data;
  } catch (error) {
    // Kept only for the trace, which would otherwise lack the status of a refused request.
    if (error instanceof HttpError) answer = error.response;
    throw orderError("unavailable");
  } finally {
    const { sessionId } = session;
    tracePcQrPayment("validation_response", { sessionId, httpStatus: answer?.status });
  }
}

/**
 * Decides what the journal remembers. An expired order can be retried with a new code, whereas a
 * blocked one stays locked.
 */
function stageOf(
  order: Pick<PcQrPaymentRecord, "session" | "snapshot">,
): "prepared" | "expired" | "blocked" {
  const { snapshot } = order;
  const { state, submission, settlement } = snapshot;
  const isOpen = state === "awaiting_payment" || state === "expired";
  // A quote whose time is up counts as over even if the merchant still reports "awaiting_payment".
  const isOver = isQuoteExpired(order) || state === "expired";
  // A submission or settlement means a payment may exist. Such an order must not become "expired",
  // since that would allow paying it again.
  if (isOpen && isOver && !submission && !settlement) return "expired";
  return isPayable(snapshot) ? "prepared" : "blocked";
}

/**
 * Must have an entry for each code a `JournalError` can carry, as the code is used directly as the
 * key.
 */
const JOURNAL_REASONS = {
  SCAN_ALREADY_SUBMITTED: "alreadySubmitted",
  SCAN_ORDER_CHANGED: "changed",
  SCAN_ORDER_EXPIRED: "expired",
  SCAN_STORAGE_UNAVAILABLE: "unavailable",
} as const;

/** Turns the journal's error codes into messages for the user. Returns other errors unchanged. */
export const toUserError = (error: unknown): unknown =>
  error instanceof JournalError ? orderError(JOURNAL_REASONS[error.code]) : error;

/**
 * The order of the steps matters. The merchant must be known before the token is sent, the journal
 * must be loaded before the search for a lock, and the result is saved before a bad stage is
 * reported.
 */
async function validate(
  request: PaymentDeepLinkRequest,
  session: PcQrSession,
  context: PcQrContext,
  token: TokenDetails | undefined,
  signal: AbortSignal,
): Promise<PcQrPaymentRecord> {
  const { sessionId, merchantOrigin } = session;
  // True while the check hasn't been aborted, the payer is unchanged and the configuration still
  // names this merchant. It is tested again after each wait, since any of these can change
  // meanwhile.
  const isCurrent = () =>
    !signal.aborted &&
    passes(() => assertPcQrContext(context)) &&
    passes(() => assertTrusted(session, context));
  const assertCurrent = () => {
    if (!isCurrent()) throw orderError("changed");
  };

  await waitForPcQrConfiguration(context);
  assertTrusted(session, context);
  tracePcQrPayment("validation_start", { sessionId, merchantOrigin });
  const journal = usePcQrPaymentStore;
  // Before loading, the records could lack a lock that is in storage, and the order would look
  // payable.
  await journal.hydrate();
  assertCurrent();
  const { records } = journal.getState();
  // Comes before the request, so the merchant isn't asked about an order that is already locked.
  if (lockedRecordOf(records, session, context)) throw orderError("alreadySubmitted");

  const body = await fetchSnapshot(session, signal);
  await waitForPcQrConfiguration(context);
  assertCurrent();
  const snapshot = pcQrSnapshotSchema(body);
  if (!snapshot) throw orderError("unavailable");
  assertTerms(snapshot, request, context, token);
  // Checked after the terms, so an answer that doesn't match the QR code is reported as changed
  // even if it also has a query error.
  if (snapshot.queryError) throw orderError("unavailable");

  const now = Date.now();
  // The stored session leaves out the notification token, which `remember` gets as a separate
  // argument.
  const order = { session: { version: 1, sessionId, merchantOrigin }, snapshot } as const;
  const stage = stageOf(order);
  const found: PcQrPaymentRecord = {
    ...order,
    context,
    stage,
    createdAt: now,
    updatedAt: now,
  };
  // Expired and blocked orders are saved too, before the errors below are thrown. Otherwise the
  // next scan would find no lock. Errors that don't come from the journal itself are reported as
  // "unavailable".
  await journal.remember(found, session.notificationToken, isCurrent).catch((error: unknown) => {
    throw toUserError(error instanceof JournalError ? error : orderError("unavailable"));
  });
  assertCurrent();
  // The quote can run out while the record is being saved, so a "prepared" order is tested against
  // the clock once more.
  if (stage === "expired" || (stage === "prepared" && isQuoteExpired(found))) {
    throw orderError("expired");
  }
  if (stage === "blocked") throw orderError("alreadySubmitted");
  const { orderId, provider } = snapshot;
  tracePcQrPayment("validation_saved", { sessionId, orderId, provider });
  // Returns the journal's entry instead of `found`, so callers work with what was actually stored.
  const saved = journal.getState().records[pcQrPaymentKey(found)];
  if (!saved) throw orderError("unavailable");
  return saved;
}

/** The journal's record for this QR code's session, if the order must not be paid. */
export const lockedRecordOf = (
  records: Record<string, PcQrPaymentRecord>,
  { sessionId, merchantOrigin }: Pick<PcQrSession, "sessionId" | "merchantOrigin">,
  { networkMode, accountAddress }: PcQrContext,
): PcQrPaymentRecord | undefined =>
  Object.values(records).find(
    ({ session, context, ...rest }) =>
      isPcQrPaymentLocked({ session, context, ...rest }) &&
      session.sessionId === sessionId &&
      session.merchantOrigin === merchantOrigin &&
      context.networkMode === networkMode &&
      context.accountAddress === accountAddress,
  );

/** Resolves to the journal's record of an order that can be paid. Rejects with a message for the user. */
export async function validatePcQrPayment(
  request: PaymentDeepLinkRequest,
  context: PcQrContext,
  token?: TokenDetails,
  signal?: AbortSignal,
): Promise<PcQrPaymentRecord> {
  const { pcQrSession } = request;
  if (!pcQrSession) throw orderError("unavailable");
  const { sessionId } = pcQrSession;
  // Joins two reasons to stop, the caller's signal and the time limit, into a single signal.
  const own = new AbortController();
  const abort = () => own.abort();
  // A signal that was aborted earlier doesn't fire the event again, so it has to be tested here.
  if (signal?.aborted) abort();
  signal?.addEventListener("abort", abort);
  // Limits the entire check, not just the request.
  const timer = setTimeout(abort, API_TIMEOUT);
  try {
    return await validate(request, pcQrSession, context, token, own.signal);
  } catch (error) {
    tracePcQrPayment("validation_failed", { sessionId });
    // Journal errors that weren't translated on the way, such as one from loading it, still need a
    // message for the user.
    throw error instanceof JournalError ? orderError("unavailable") : error;
  } finally {
    // Without this cleanup, the timer would keep running and a long-lived caller's signal would
    // collect a listener with each check.
    clearTimeout(timer);
    signal?.removeEventListener("abort", abort);
  }
}

/** Throws unless the transfer pays exactly this order, the payer is still the same, and the order can still be paid. */
export function assertPcQrTransaction(payment: PcQrPaymentRecord, transfer: PaymentTransfer): void {
  const { context, snapshot } = payment;
  const { quote } = snapshot;
  // Runs without waiting for anything, so the payer, the journal and the transfer are all judged
  // at the same moment.
  assertPcQrContext(context);
  const { hydrated, records } = usePcQrPaymentStore.getState();
  if (!hydrated) throw orderError("unavailable");
  const known = records[pcQrPaymentKey(payment)];
  // The journal must hold the same order. A record that the journal doesn't know, or knows with
  // other details, can't be paid.
  if (!known || !isSameOrder(known, payment)) throw orderError("changed");
  if (isPcQrPaymentLocked(known)) throw orderError("alreadySubmitted");
  // Renames the quote's fields to those of a transfer, so that `isSameTransfer` can compare the
  // two.
  const { merchantAddress, currency, unitScale, ...terms } = quote;
  const order = { ...terms, recipient: merchantAddress, tokenName: currency };
  const isExactPayment =
    [transfer.recipient, merchantAddress].every((to) => canReceive(to, context, currency)) &&
    isSameTransfer(transfer, { ...order, unitScale: Number(unitScale) }) &&
    isSameAmount(transfer.amountSubUnit, quote.amountRaw);
  if (!isExactPayment) throw orderError("changed");
  // The stage comes from the journal and the time from the quote, and either can end the order.
  // This comes last, so a wrong transfer is reported as changed even if the quote has also
  // expired.
  if (known.stage === "expired" || isQuoteExpired(payment)) throw orderError("expired");
}

/** Checks the order with the merchant again, and the transfer against the response. */
export async function validatePcQrTransfer(
  request: PaymentDeepLinkRequest,
  context: PcQrContext,
  transfer: PaymentTransfer,
  token?: TokenDetails,
  signal?: AbortSignal,
): Promise<PcQrPaymentRecord> {
  // Must finish first, because it saves the record that `assertPcQrTransaction` then looks up in
  // the journal.
  const payment = await validatePcQrPayment(request, context, token, signal);
  assertPcQrTransaction(payment, transfer);
  return payment;
}
