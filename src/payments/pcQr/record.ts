// The forms of a shop's order by code, as the merchant tells it and as the journal keeps it. The journal stops at the
// first record that breaks them: no rule here may ever become stricter, or a saved journal would stop all payments.
import { fieldsOf } from "@/base/answers/fieldsOf";
import {
  count,
  filledText,
  flag,
  record,
  textLike,
  wholeListOf,
  type Schema,
  type ReadBy,
} from "@/base/answers/readers";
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

/** Like `record`, but a member that is there must be sound, also where it may be missing. */
const whole = <Must extends Fields, May extends Fields = Record<never, never>>(
  must: Must,
  may?: May,
) => {
  const read = record(must, may);
  return (value: unknown) => {
    const found = read(value);
    const fields = fieldsOf(value);
    const isSound = Object.keys(may ?? {}).every(
      (name) => fields[name] === undefined || name in fieldsOf(found),
    );
    return isSound ? found : undefined;
  };
};

const oneOf =
  <const Value>(...values: readonly Value[]): Schema<Value> =>
  (value) =>
    values.find((known) => known === value);

const nullOr =
  <T>(reader: Schema<T>): Schema<T | null> =>
  (value) =>
    value === null ? null : reader(value);

const uuid = textLike(UUID_V4);
const rawAmount = textLike(/^[1-9]\d*$/);
const ISO_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d(:?\d\d)?)$/;
export const timeText: Schema<string> = (value) =>
  typeof value === "string" && ISO_TIME.test(value) && !Number.isNaN(Date.parse(value))
    ? value
    : undefined;

export const pcQrTxidSchema = textLike(TOKEN_IDENTIFIER);
export const pcQrOutcomeSchema = oneOf("submitted", "unknown");
export type PcQrOutcome = ReadBy<typeof pcQrOutcomeSchema>;

export const pcQrSessionSchema = whole({
  version: oneOf(1),
  sessionId: uuid,
  merchantOrigin: (value: unknown) =>
    typeof value === "string" && isSecureOrigin(value) ? value : undefined,
});

const quoteSchema = whole(
  {
    network: oneOf("MAINNET", "TESTNET2"),
    currency: oneOf("KELV", "TOVI"),
    amount: textLike(DECIMAL_AMOUNT),
    amountRaw: rawAmount,
    unitScale: rawAmount,
    merchantAddress: filledText,
    memo: filledText,
    expiresAt: timeText,
  },
  { identifier: pcQrTxidSchema },
);
export type PcQrQuote = ReadBy<typeof quoteSchema>;

export const settlementSchema = nullOr(
  whole({ acceptedTxids: wholeListOf(pcQrTxidSchema, 1), acceptedAt: timeText }),
);

export const pcQrSnapshotSchema = whole({
  success: oneOf(true),
  pcQrVersion: oneOf(1),
  sessionId: uuid,
  orderId: filledText,
  /** Of this attempt at paying the order. */
  paymentId: uuid,
  provider: oneOf("kelv", "tovi"),
  quote: quoteSchema,
  /** Until then the merchant wants to hear of a payment. */
  notificationExpiresAt: timeText,
  readExpiresAt: timeText,
  state: oneOf("awaiting_payment", "confirming", "completed", "expired", "review_required"),
  canPay: flag,
  submission: nullOr(
    whole({ txid: pcQrTxidSchema, outcome: pcQrOutcomeSchema, receivedAt: timeText }),
  ),
  settlement: settlementSchema,
  queryError: flag,
  retryAfterMs: count,
});
export type PcQrSnapshot = ReadBy<typeof pcQrSnapshotSchema>;

/** The payer, as he was when the order was checked. */
export const pcQrContextSchema = whole({
  networkMode: oneOf(DEFAULT_NETWORK_MODE.MAIN_NET, DEFAULT_NETWORK_MODE.TEST_NET_2),
  accountAddress: filledText,
  usePreviewData: flag,
});
export type PcQrContext = ReadBy<typeof pcQrContextSchema>;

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
export type PcQrErrorCode = ReadBy<typeof errorCodeSchema>;
export const errorCodeIn = errorCodeSchema;

export const MOST_ATTEMPTS = 1000;

/** What the merchant is to be told, and how far that got. */
export const pcQrNotificationSchema = whole(
  { outcome: pcQrOutcomeSchema, status: oneOf("pending", "delivered", "rejected") },
  {
    errorCode: errorCodeSchema,
    receivedAt: timeText,
    /** The merchant has asked for this pause. */
    retryAt: count,
    attempts: (value: unknown) => {
      const attempts = count(value);
      return attempts !== undefined && attempts <= MOST_ATTEMPTS ? attempts : undefined;
    },
    /** Our own pause. */
    nextAttemptAt: count,
  },
);
export type PcQrNotification = ReadBy<typeof pcQrNotificationSchema>;

export const pcQrFeeSchema = whole({
  asset: oneOf("KELV", "TOVI"),
  amountRaw: textLike(/^\d+$/),
  unitScale: rawAmount,
});
export type PcQrFeeSelection = ReadBy<typeof pcQrFeeSchema>;

const recordForm = whole(
  {
    session: pcQrSessionSchema,
    context: pcQrContextSchema,
    snapshot: pcQrSnapshotSchema,
    /**
     * - prepared: it can be paid
     * - sending: a payment of it has been signed, and may be on its way
     * - submitted: the node has taken it
     * - blocked: the merchant takes no payment any more
     */
    stage: oneOf("prepared", "expired", "sending", "submitted", "blocked"),
    createdAt: count,
    updatedAt: count,
  },
  { txid: pcQrTxidSchema, notification: pcQrNotificationSchema, feeSelection: pcQrFeeSchema },
);
export type PcQrPaymentRecord = ReadBy<typeof recordForm>;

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
  const isNoticeSound =
    !notification ||
    (txid !== undefined &&
      stage === (notification.outcome === "submitted" ? "submitted" : "sending") &&
      (notification.status !== "delivered" || notification.receivedAt !== undefined));
  const isFeeSound =
    !feeSelection ||
    (feeSelection.asset === "KELV"
      ? feeSelection.unitScale === KELV_SCALE
      : provider === "tovi" && feeSelection.unitScale === quote.unitScale);
  return (
    session.sessionId === snapshot.sessionId &&
    quote.network === networkNameOf(context) &&
    isConsistentQuote(snapshot) &&
    (!hasBegun || txid !== undefined) &&
    isNoticeSound &&
    isFeeSound &&
    (stage !== "prepared" || (isPayable(snapshot) && txid === undefined))
  );
}

/** As far as the merchant is concerned, at the time of his answer. */
export const isPayable = (snapshot: PcQrSnapshot): boolean =>
  snapshot.state === "awaiting_payment" &&
  snapshot.canPay &&
  !snapshot.submission &&
  !snapshot.settlement &&
  !snapshot.queryError;

export const pcQrRecordSchema: Schema<PcQrPaymentRecord> = (value) => {
  const payment = recordForm(value);
  return payment && isConsistent(payment) ? payment : undefined;
};

/** An order has one record for each account and network. */
export const pcQrPaymentKey = ({
  context: { networkMode, accountAddress },
  session: { merchantOrigin },
  snapshot: { orderId },
}: PcQrPaymentRecord): string =>
  JSON.stringify([networkMode, accountAddress, merchantOrigin, orderId]);

/** This wallet must not pay the order, or not once more. */
export const isPcQrPaymentLocked = ({ stage }: PcQrPaymentRecord): boolean =>
  stage === "sending" || stage === "submitted" || stage === "blocked";

export const isSameQuote = (one: PcQrQuote, other: PcQrQuote): boolean =>
  [...new Set([...Object.keys(one), ...Object.keys(other)])].every(
    (name) => one[name as keyof PcQrQuote] === other[name as keyof PcQrQuote],
  );

/** Also of the same attempt at paying it. */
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
