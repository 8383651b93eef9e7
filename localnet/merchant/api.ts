// The merchant's API for wallets: the state of an order that's paid by QR code, notices about its payment, and the
// state of an order from the checkout page.
import { z } from "zod";
import { type Call, type ServiceContext, Reply } from "../service";
import {
  amountRawOf,
  assetOf,
  type Code,
  codeOf,
  type MerchantOrderStore,
  type Notice,
  type Order,
} from "./orders";

const DAY_MS = 86_400_000;
const POLL_MS = 5000;
const isoOf = (time: number) => new Date(time).toISOString();

type Json = Record<string, unknown>;
/**
 * typeof calls null and arrays objects too. They are ruled out here so that withChanges replaces
 * them whole instead of merging them.
 */
const isRecord = (value: unknown): value is Json =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** Merges nested objects field by field. */
const withChanges = (answer: Json, changes: Json): Json =>
  Object.fromEntries(
    Object.entries({ ...answer, ...changes }).map(([name, value]) => {
      // Merging needs an object on both sides. A change of {quote: {amount: "5"}} replaces that
      // one field and keeps the rest of quote, while a change of quote to null replaces it
      // altogether.
      const before = answer[name];
      return [name, isRecord(value) && isRecord(before) ? withChanges(before, value) : value];
    }),
  );

/** The payment link, which opens the wallet or is shown as a QR code. */
export function linkOf(order: Order, address: string, merchantOrigin: string): string {
  // Spreading false adds nothing, so a KELV link has no identifier, and only a pcQr link carries
  // the session and its token.
  const { sessionId, token } = codeOf(order);
  const isInTokens = order.currency === "TOVI";
  return `norvane://send?${new URLSearchParams({
    to: address,
    amount: order.amount,
    memo: order.memo,
    tokenName: order.currency,
    ...(isInTokens && { identifier: assetOf(order).asset }),
    ...(order.way === "pcQr" && {
      pcQrVersion: "1",
      pcQrSessionId: sessionId,
      pcQrNotifyToken: token,
      merchantOrigin,
    }),
  })}`;
}

export const paymentIdName = ({ currency }: Order) =>
  currency === "KELV" ? "kelv_payment_id" : "tovi_payment_id";

const noticeSchema = z.object({
  txid: z.string().regex(/^[0-9a-f]{64}$/),
  outcome: z.enum(["submitted", "unknown"]),
});

const errorReply = (status: number, code: string) => new Reply(status, { success: false, code });

export function merchantApi(
  { outside }: Pick<ServiceContext, "outside">,
  orders: MerchantOrderStore,
  /** Returns the reply that a test planned for the next request, if any. */
  takePlannedReply: (call: Call) => Reply | undefined,
): void {
  // A planned reply takes the handler's place, so such a request is neither checked nor recorded
  // in the order.
  const apiRoute = (pattern: string, answer: (call: Call) => unknown) =>
    outside(pattern, (call) => takePlannedReply(call) ?? answer(call));

  // Finds the order and code of a session, or throws the error reply. A header without "Bearer "
  // fails before the lookup, so a 404 presupposes one. An order can have several codes, and the
  // token must belong to the code named in the path.
  const requireSession = ({ params, headers }: Call): { order: Order; code: Code } => {
    const { authorization = "" } = headers;
    if (!authorization.startsWith("Bearer ")) throw errorReply(401, "INVALID_NOTIFICATION_TOKEN");
    const isMatch = ({ sessionId }: Code) => sessionId === params.id;
    const order = orders.find(({ way, codes }) => way === "pcQr" && codes.some(isMatch));
    const code = order?.codes.find(isMatch);
    if (!order || !code) throw errorReply(404, "SESSION_NOT_FOUND");
    if (authorization !== `Bearer ${code.token}`)
      throw errorReply(401, "INVALID_NOTIFICATION_TOKEN");
    return { order, code };
  };
  const sessionJson = ({ id, currency }: Order, { sessionId, paymentId }: Code) => ({
    success: true,
    pcQrVersion: 1,
    sessionId,
    orderId: id,
    paymentId,
    provider: currency.toLowerCase(),
  });

  apiRoute("GET /api/payment/qr-sessions/:id", (call) => {
    const { order, code } = requireSession(call);
    // submission defaults to null so that the field stays in the JSON, which leaves out undefined
    // values.
    const { network, currency, amount, memo, submission = null, changes } = order;
    const { asset, unitScale } = assetOf(order);
    const { state, settlement } = orders.statusOf(order);
    // The three deadlines count from the matched code's until: the quote ends then, the one for
    // notices is a day later, and the one for reading seven days later.
    const snapshot = {
      ...sessionJson(order, code),
      quote: {
        network: network === "main" ? "MAINNET" : "TESTNET2",
        currency,
        amount,
        amountRaw: String(amountRawOf(order)),
        unitScale: String(unitScale),
        merchantAddress: orders.addressOn(network),
        memo,
        ...(currency === "TOVI" && { identifier: asset }),
        expiresAt: isoOf(code.until),
      },
      notificationExpiresAt: isoOf(code.until + DAY_MS),
      readExpiresAt: isoOf(code.until + 7 * DAY_MS),
      state,
      canPay: state === "awaiting_payment",
      submission,
      settlement,
      queryError: false,
      retryAfterMs: POLL_MS,
    };
    return withChanges(snapshot, changes);
  });

  apiRoute("POST /api/payment/qr-sessions/:id/submitted", (call) => {
    const { order, code } = requireSession(call);
    const parsed = noticeSchema.safeParse(call.body);
    if (!parsed.success) return errorReply(400, "INVALID_REQUEST");
    // The same limit as notificationExpiresAt in the snapshot. At exactly that moment a notice is
    // already too late.
    if (Date.now() >= code.until + DAY_MS) return errorReply(410, "NOTIFICATION_WINDOW_EXPIRED");
    const notice: Notice = { ...parsed.data, receivedAt: isoOf(Date.now()) };
    const { txid } = notice;
    // Stored before the conflict checks, so a notice that gets a 409 is still among the order's
    // notices. One refused above with 400 or 410 is not.
    const notices = [...order.notices, notice];
    orders.change(order.id, { notices });

    const { settlement } = orders.statusOf(order);
    const acknowledge = (
      status: number,
      notificationStatus: "accepted" | "duplicate" | "already_completed",
      { outcome, receivedAt }: Notice,
    ) => {
      // Looked up anew, because the submission may have changed since order was read, and the
      // state is to take that into account.
      const { state } = orders.statusOf(orders.find(({ id }) => id === order.id)!);
      const answer = {
        ...sessionJson(order, code),
        txid,
        outcome,
        state,
        notificationStatus,
        receivedAt,
        verificationQueued: notificationStatus !== "already_completed",
        lateNotification: Date.now() >= code.until,
        settlement,
      };
      return new Reply(status, withChanges(answer, order.changes));
    };
    // Has to come before the conflict test, which would answer 409 to a repeated notice of the
    // very payment that settled the order.
    if (settlement?.acceptedTxids.includes(txid)) {
      return acknowledge(200, "already_completed", notice);
    }
    const { submission } = order;
    if (settlement || (submission && submission.txid !== txid))
      return errorReply(409, "TXID_CONFLICT");
    // From here on there is no settlement, and a submission, if there is one, has this notice's
    // txid.
    if (!submission) {
      orders.change(order.id, { submission: notice });
      return acknowledge(202, "accepted", notice);
    }
    // A repeated notice can change "unknown" to "submitted", but not the other way around.
    const known =
      notice.outcome === "submitted" ? { ...submission, outcome: notice.outcome } : submission;
    // known keeps the first notice's receivedAt. If "unknown" came first and "submitted" follows,
    // the answer says "submitted" with the earlier time.
    orders.change(order.id, { submission: known });
    return acknowledge(200, "duplicate", known);
  });

  apiRoute("GET /api/payment/check/:id", ({ params, origin }) => {
    const isMatch = ({ paymentId }: Code) => paymentId === params.id;
    // Only checkout orders are found here; the payment ID of a pcQr order gets a 404.
    const order = orders.find(({ way, codes }) => way === "checkout" && codes.some(isMatch));
    if (!order) return errorReply(404, "PAYMENT_NOT_FOUND");
    const { state, txid } = orders.statusOf(order);
    // status has two values and internalStatus more: awaiting_payment is pending in both,
    // completed stays completed in both, and another state shows as pending in status but under
    // its own name in internalStatus.
    const check = {
      success: true,
      orderId: order.id,
      paymentId: params.id,
      status: state === "completed" ? "completed" : "pending",
      internalStatus: state === "awaiting_payment" ? "pending" : state,
      txid,
      expiresAt: isoOf(codeOf(order).until),
      deepLink: linkOf(order, orders.addressOn(order.network), origin),
      ...(order.currency === "KELV"
        ? { amountKelv: Number(order.amount) }
        : { amountRaw: String(amountRawOf(order)) }),
    };
    return withChanges(check, order.changes);
  });
}
