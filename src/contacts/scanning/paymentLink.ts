// A payment request as a text: "norvane://send?to=...&amount=...&memo=...". It opens the wallet, or stands in a QR code.
// A shop's computer page adds its session, so that the wallet can check the order there and tell when it is paid; of
// such a link every detail has to be right.
import { bn } from "@/base/amounts/decimal";
import { isSecureUrl } from "@/base/network/urls";

export const PAYMENT_LINK_PREFIX = "norvane://send?";

/** The shop's session of one order on a computer page. */
export type PcQrSession = {
  version: 1;
  sessionId: string;
  merchantOrigin: string;
  /** Lets its holder speak for the session: it stands in no address bar, log or plain storage. */
  notificationToken: string;
};

export type PaymentDeepLinkRequest = {
  to: string;
  /** In coins or tokens, as the link has it. Unless there is a session nobody has looked at it yet. */
  amount: string;
  memo: string;
  /** Without it KELV is meant. */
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

/** An origin as browsers write it, where nobody on the way can read along. */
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

/** Null for anything that is no payment link, or one with a fault. */
export function parsePaymentDeepLink(text: string): PaymentDeepLinkRequest | null {
  if (!text.startsWith(PAYMENT_LINK_PREFIX) || text.includes("#")) return null;
  const query = text.slice(PAYMENT_LINK_PREFIX.length);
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
