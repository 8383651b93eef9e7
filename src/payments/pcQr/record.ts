// Schemas of a QR order, as the merchant sends it and as the journal saves it. One record that doesn't match makes the
// whole journal unreadable and blocks all QR payments, so these rules must never become stricter.
import { fieldsOf } from "@/base/validation/fieldsOf";
import {
  count,
  nonEmptyText,
  flag,
  record,
  textMatching,
  strictListOf,
  type Schema,
  type Infer,
} from "@/base/validation/schemas";
import { bn } from "@/base/amounts/decimal";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { serviceNow } from "@/base/http/serviceClock";
import {
  DECIMAL_AMOUNT,
  isSecureOrigin,
  TOKEN_IDENTIFIER,
  UUID_V4,
} from "@/contacts/scanning/paymentLink";

type Fields = Record<string, Schema<unknown>>;

/** Like `record`, but optional fields must be valid if they're present. */
const strictRecord = <Must extends Fields, May extends Fields = Record<never, never>>(
  required: Must,
  optional?: May,
) => {
  const parse = record(required, optional);
  return (value: unknown) => {
    const found = parse(value);
    const fields = fieldsOf(value);
    const isValid = Object.keys(optional ?? {}).every(
      (name) => fields[name] === undefined || name in fieldsOf(found),
    );
    return isValid ? found : undefined;
  };
};

const oneOf =
  <const Value>(...values: readonly Value[]): Schema<Value> =>
  (value) =>
    values.find((known) => known === value);

const nullOr =
  <T>(schema: Schema<T>): Schema<T | null> =>
  (value) =>
    value === null ? null : schema(value);

const uuidSchema = textMatching(UUID_V4);
const rawAmountSchema = textMatching(/^[1-9]\d*$/);
const ISO_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d(:?\d\d)?)$/;
export const timeText: Schema<string> = (value) =>
  typeof value === "string" && ISO_TIME.test(value) && !Number.isNaN(Date.parse(value))
    ? value
    : undefined;

export const pcQrTxidSchema = textMatching(TOKEN_IDENTIFIER);
export const pcQrOutcomeSchema = oneOf("submitted", "unknown");
export type PcQrOutcome = Infer<typeof pcQrOutcomeSchema>;

export const pcQrSessionSchema = strictRecord({
  version: oneOf(1),
  sessionId: uuidSchema,
  merchantOrigin: (value: unknown) =>
    typeof value === "string" && isSecureOrigin(value) ? value : undefined,
});

const quoteSchema = strictRecord(
  {
    network: oneOf("MAINNET", "TESTNET2"),
    currency: oneOf("KELV", "TOVI"),
    amount: textMatching(DECIMAL_AMOUNT),
    amountRaw: rawAmountSchema,
    unitScale: rawAmountSchema,
    merchantAddress: nonEmptyText,
    memo: nonEmptyText,
    expiresAt: timeText,
  },
  { identifier: pcQrTxidSchema },
);
export type PcQrQuote = Infer<typeof quoteSchema>;

export const settlementSchema = nullOr(
  strictRecord({ acceptedTxids: strictListOf(pcQrTxidSchema, 1), acceptedAt: timeText }),
);

export const pcQrSnapshotSchema = strictRecord({
  success: oneOf(true),
  pcQrVersion: oneOf(1),
  sessionId: uuidSchema,
  orderId: nonEmptyText,
  /** Identifies this attempt to pay the order. */
  paymentId: uuidSchema,
  provider: oneOf("kelv", "tovi"),
  quote: quoteSchema,
  /** The merchant accepts notices of a payment until this time. */
  notificationExpiresAt: timeText,
  readExpiresAt: timeText,
  state: oneOf("awaiting_payment", "confirming", "completed", "expired", "review_required"),
  canPay: flag,
  submission: nullOr(
    strictRecord({ txid: pcQrTxidSchema, outcome: pcQrOutcomeSchema, receivedAt: timeText }),
  ),
  settlement: settlementSchema,
  queryError: flag,
  retryAfterMs: count,
});
export type PcQrSnapshot = Infer<typeof pcQrSnapshotSchema>;

/** The payer when the order was checked. */
export const pcQrContextSchema = strictRecord({
  networkMode: oneOf(DEFAULT_NETWORK_MODE.MAIN_NET, DEFAULT_NETWORK_MODE.TEST_NET_2),
  accountAddress: nonEmptyText,
  usePreviewData: flag,
});
export type PcQrContext = Infer<typeof pcQrContextSchema>;

const errorCodeSchema = oneOf(
  "INVALID_REQUEST",
  "UNSUPPORTED_VERSION",
  "INVALID_NOTIFICATION_TOKEN",
  "SESSION_FORBIDDEN",
  "SESSION_NOT_FOUND",
  "TXID_CONFLICT",
  "NOTIFICATION_WINDOW_EXPIRED",
  "RATE_LIMITED",
  "REQUEST_TIMEOUT",
  "INTERNAL_ERROR",
  "TEMPORARILY_UNAVAILABLE",
  "REQUEST_FAILED",
  "INVALID_ACK",
);
export type PcQrErrorCode = Infer<typeof errorCodeSchema>;
export const errorCodeIn = errorCodeSchema;

export const MAX_ATTEMPTS = 1000;

/** What to tell the merchant, and whether that has been delivered. */
export const pcQrNotificationSchema = strictRecord(
  { outcome: pcQrOutcomeSchema, status: oneOf("pending", "delivered", "rejected") },
  {
    errorCode: errorCodeSchema,
    receivedAt: timeText,
    /** When the pause that the merchant asked for ends. */
    retryAt: count,
    attempts: (value: unknown) => {
      const attempts = count(value);
      return attempts !== undefined && attempts <= MAX_ATTEMPTS ? attempts : undefined;
    },
    /** When the wallet's own pause ends. */
    nextAttemptAt: count,
  },
);
export type PcQrNotification = Infer<typeof pcQrNotificationSchema>;

export const pcQrFeeSchema = strictRecord({
  asset: oneOf("KELV", "TOVI"),
  amountRaw: textMatching(/^\d+$/),
  unitScale: rawAmountSchema,
});
export type PcQrFeeSelection = Infer<typeof pcQrFeeSchema>;

const recordFieldsSchema = strictRecord(
  {
    session: pcQrSessionSchema,
    context: pcQrContextSchema,
    snapshot: pcQrSnapshotSchema,
    /**
     * - prepared: can be paid
     * - sending: a payment has been signed and may have been sent
     * - submitted: the node has accepted the payment
     * - blocked: the merchant no longer accepts payment
     */
    stage: oneOf("prepared", "expired", "sending", "submitted", "blocked"),
    createdAt: count,
    updatedAt: count,
  },
  { txid: pcQrTxidSchema, notification: pcQrNotificationSchema, feeSelection: pcQrFeeSchema },
);
export type PcQrPaymentRecord = Infer<typeof recordFieldsSchema>;

const KELV_SCALE = "10000000";

export const networkNameOf = ({ networkMode }: Pick<PcQrContext, "networkMode">) =>
  networkMode === DEFAULT_NETWORK_MODE.MAIN_NET ? "MAINNET" : "TESTNET2";

export function isConsistentQuote({
  provider,
  quote,
}: Pick<PcQrSnapshot, "provider" | "quote">): boolean {
  const { currency, identifier, unitScale, amount, amountRaw } = quote;
  const isOfProvider =
    provider === "kelv"
      ? currency === "KELV" && unitScale === KELV_SCALE && identifier === undefined
      : currency === "TOVI" && identifier !== undefined && /^10*$/.test(unitScale);
  return isOfProvider && bn(amount).times(unitScale).eq(amountRaw);
}

function isConsistent(payment: PcQrPaymentRecord): boolean {
  const { session, context, snapshot, stage, txid, notification, feeSelection } = payment;
  const { provider, quote } = snapshot;
  const hasBegun = stage === "sending" || stage === "submitted";
  const isNoticeValid =
    !notification ||
    (txid !== undefined &&
      stage === (notification.outcome === "submitted" ? "submitted" : "sending") &&
      (notification.status !== "delivered" || notification.receivedAt !== undefined));
  const isFeeValid =
    !feeSelection ||
    (feeSelection.asset === "KELV"
      ? feeSelection.unitScale === KELV_SCALE
      : provider === "tovi" && feeSelection.unitScale === quote.unitScale);
  return (
    session.sessionId === snapshot.sessionId &&
    quote.network === networkNameOf(context) &&
    isConsistentQuote(snapshot) &&
    (!hasBegun || txid !== undefined) &&
    isNoticeValid &&
    isFeeValid &&
    (stage !== "prepared" || (isPayable(snapshot) && txid === undefined))
  );
}

/** Whether the merchant accepted payment at the time of this response. */
export const isPayable = (snapshot: PcQrSnapshot): boolean =>
  snapshot.state === "awaiting_payment" &&
  snapshot.canPay &&
  !snapshot.submission &&
  !snapshot.settlement &&
  !snapshot.queryError;

export const pcQrRecordSchema: Schema<PcQrPaymentRecord> = (value) => {
  const payment = recordFieldsSchema(value);
  return payment && isConsistent(payment) ? payment : undefined;
};

/** Each account has one record per order and network. */
export const pcQrPaymentKey = ({
  context: { networkMode, accountAddress },
  session: { merchantOrigin },
  snapshot: { orderId },
}: PcQrPaymentRecord): string =>
  JSON.stringify([networkMode, accountAddress, merchantOrigin, orderId]);

/** The order may already have been paid, or the merchant doesn't accept payment. */
export const isPcQrPaymentLocked = ({ stage }: PcQrPaymentRecord): boolean =>
  stage === "sending" || stage === "submitted" || stage === "blocked";

export const isSameQuote = (one: PcQrQuote, other: PcQrQuote): boolean =>
  [...new Set([...Object.keys(one), ...Object.keys(other)])].every(
    (name) => one[name as keyof PcQrQuote] === other[name as keyof PcQrQuote],
  );

/** Whether both are the same attempt to pay an order, with the same quote. */
export const isSameOrder = (one: PcQrPaymentRecord, other: PcQrPaymentRecord): boolean =>
  one.session.sessionId === other.session.sessionId &&
  one.snapshot.paymentId === other.snapshot.paymentId &&
  isSameQuote(one.snapshot.quote, other.snapshot.quote);

/** By the merchant's clock. */
export const isQuoteExpired = ({
  session: { merchantOrigin },
  snapshot: { quote },
}: Pick<PcQrPaymentRecord, "session" | "snapshot">): boolean =>
  Date.parse(quote.expiresAt) <= serviceNow(merchantOrigin);
