// A payment request as text: "norvane://send?to=...&amount=...&memo=...". It's a link that opens the wallet, or the
// content of a QR code. A shop's desktop page adds its session, so that the wallet can check the order there and report
// when it's paid. Every detail of such a link must be valid.
import { bn } from "@/base/amounts/decimal";
import { isSecureUrl } from "@/base/network/urls";

export const PAYMENT_LINK_PREFIX = "norvane://send?";

/** A shop's session for one order on a desktop page. */
export type PcQrSession = {
  version: 1;
  sessionId: string;
  merchantOrigin: string;
  /**
   * Anyone who has this token can act for the session, so it must never be in the address bar, logs, or unencrypted
   * storage.
   */
  notificationToken: string;
};

export type PaymentDeepLinkRequest = {
  to: string;
  /** In coins or tokens, as written in the link. It's only validated if there's a session. */
  amount: string;
  memo: string;
  /** KELV if it's missing. */
  tokenName?: string;
  identifier?: string;
  pcQrSession?: PcQrSession;
};

const SESSION_NAMES = ["pcQrVersion", "pcQrSessionId", "pcQrNotifyToken", "merchantOrigin"];
const NAMES = ["to", "amount", "memo", "tokenName", "identifier", ...SESSION_NAMES];

export const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
export const TOKEN_IDENTIFIER = /^[0-9a-f]{64}$/;
export const PRINTABLE = /^[!-~]+$/;
export const DECIMAL_AMOUNT = /^\d+(\.\d+)?$/;

/** Whether the text is an origin with a secure connection, written the way browsers write it. */
export const isSecureOrigin = (text: string): boolean =>
  isSecureUrl(text) && new URL(text).origin === text;

function parseSession(query: string, parameters: URLSearchParams): PcQrSession | undefined {
  const textOf = (name: string) => parameters.get(name) ?? "";
  const amount = textOf("amount");
  const isWellEncoded = !/%(?![0-9a-f]{2})/i.test(query);
  const isAmount = DECIMAL_AMOUNT.test(amount) && bn(amount).gt(0);
  const isAsset =
    textOf("tokenName") === "KELV"
      ? !parameters.has("identifier")
      : textOf("tokenName") === "TOVI" && TOKEN_IDENTIFIER.test(textOf("identifier"));
  const session = {
    version: 1,
    sessionId: textOf("pcQrSessionId"),
    merchantOrigin: textOf("merchantOrigin"),
    notificationToken: textOf("pcQrNotifyToken"),
  } as const;
  const isSession =
    textOf("pcQrVersion") === "1" &&
    UUID_V4.test(session.sessionId) &&
    PRINTABLE.test(session.notificationToken) &&
    isSecureOrigin(session.merchantOrigin);
  return isWellEncoded && isAmount && isAsset && isSession ? session : undefined;
}

/** Null if the text isn't a payment link, or if the link is invalid. */
export function parsePaymentDeepLink(text: string): PaymentDeepLinkRequest | null {
  if (!text.startsWith(PAYMENT_LINK_PREFIX) || text.includes("#")) return null;
  // Some QR codes end in a line break, which would become part of the last parameter.
  const query = text.slice(PAYMENT_LINK_PREFIX.length).trimEnd();
  const parameters = new URLSearchParams(query);
  if (NAMES.some((name) => parameters.getAll(name).length > 1)) return null;

  const [to, amount, memo] = ["to", "amount", "memo"].map((name) => parameters.get(name));
  if (!to || !amount || !memo) return null;
  const request = {
    to,
    amount,
    memo,
    tokenName: parameters.get("tokenName") || undefined,
    identifier: parameters.get("identifier") || undefined,
  };
  if (!SESSION_NAMES.some((name) => parameters.has(name))) return request;
  const pcQrSession = parseSession(query, parameters);
  return pcQrSession ? { ...request, pcQrSession } : null;
}
