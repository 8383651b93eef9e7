// A card transaction's title, status, and displayed amount.
import { bn } from "@/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import type { BrelCardTransaction } from "../client/cardSchemas";

type Tx = Partial<BrelCardTransaction>;

/** The service's status codes. */
export const BrelTxStatusCode = {
  Others: 0,
  Topup: 1,
  Withdrawal: 2,
  Authorization: 3,
  Approved: 4,
  Refunded: 5,
  Rejected: 6,
  Reversed: 7,
  CardCreation: 8,
} as const;

/** "Others" isn't listed. For that code, the transaction's own `status` is used. */
const STATUS_OF_CODE: Partial<Record<number, string>> = {
  [BrelTxStatusCode.Topup]: "completed",
  [BrelTxStatusCode.Withdrawal]: "completed",
  [BrelTxStatusCode.Authorization]: "pending",
  [BrelTxStatusCode.Approved]: "completed",
  [BrelTxStatusCode.Refunded]: "refunded",
  [BrelTxStatusCode.Rejected]: "failed",
  [BrelTxStatusCode.Reversed]: "voided",
  [BrelTxStatusCode.CardCreation]: "completed",
};

export const TX_STATUS: Partial<Record<string, TextKey>> = {
  pending: "card:txStatus.pending",
  unknown: "card:txStatus.unknown",
  completed: "card:txStatus.completed",
  refunded: "card:txStatus.refunded",
  failed: "card:txStatus.failed",
  voided: "card:txStatus.voided",
};

export type TxTone = "failed" | "settled" | "pending";
type Event = { key: TextKey; tone: TxTone; isCharged: boolean };

const event = (key: TextKey, tone: TxTone, isCharged = true): Event => ({ key, tone, isCharged });

/** What became of a purchase, by its `provider_subtype`. */
const PURCHASE_EVENTS: Partial<Record<string, Event>> = {
  advice: event("card:txStatus.failed", "failed", false),
  failed: event("card:txStatus.failed", "failed", false),
  refund: event("card:txEvent.refund", "settled"),
  clearing: event("card:txStatus.completed", "settled"),
  authorization: event("card:txStatus.pending", "pending"),
  reversal: event("card:txEvent.reversed", "settled"),
};

export const TX_LABEL: Partial<Record<string, TextKey>> = {
  topup: "card:history.topup",
  card_creation: "card:history.cardCreation",
  external_purchase: "card:history.purchase",
  withdrawal: "card:history.withdrawal",
};
export const TX_LABEL_FALLBACK: TextKey = "card:history.activity";

const lookUp = <T>(table: Partial<Record<string, T>>, name: string | undefined): T | undefined =>
  name !== undefined && Object.hasOwn(table, name) ? table[name] : undefined;

export const txEffectiveStatus = ({ status_code: code, status }: Tx): string | undefined =>
  lookUp(STATUS_OF_CODE, String(code)) ?? status;

const purchaseEvent = ({ type, provider_subtype: subtype = "" }: Tx): Event | undefined =>
  type === "external_purchase" ? lookUp(PURCHASE_EVENTS, subtype.trim().toLowerCase()) : undefined;

export const txPurchaseEventKey = (tx: Tx): TextKey | undefined => purchaseEvent(tx)?.key;
export const txNotCharged = (tx: Tx): boolean => purchaseEvent(tx)?.isCharged === false;
export const txTopupRefunded = (tx: Tx): boolean =>
  tx.type === "topup" && txEffectiveStatus(tx) === "refunded";
export const txTitleMerchant = ({ details }: Tx): string | undefined =>
  details?.external?.merchant_name?.trim() || undefined;

export const txLabel = ({ type }: Tx): TextKey => lookUp(TX_LABEL, type) ?? TX_LABEL_FALLBACK;

/** The amount to show, always with a plus or minus sign. */
export const txDisplayAmount = ({ amount, total_amount: total }: Tx): string =>
  `${bn(amount).lt(0) ? "-" : "+"}${(total ?? amount ?? "").replace(/^[+-]/, "")}`;

/** `key` is the text to show. Without one, show `word`, the service's own name for the status. */
export function txStatus(tx: Tx): { key?: TextKey; word?: string; tone: TxTone } {
  const known = purchaseEvent(tx);
  if (known) return known;
  const word = txEffectiveStatus(tx);
  const hasFailed = txTopupRefunded(tx) || word === "failed" || word === "voided";
  const isSettled = word === "completed" || word === "refunded";
  const tone = hasFailed ? "failed" : isSettled ? "settled" : "pending";
  return { key: lookUp(TX_STATUS, word), word, tone };
}

export type TxDirection = "refunded" | "sent" | "received";
export const txDirection = (tx: Tx): TxDirection =>
  txTopupRefunded(tx) ? "refunded" : bn(tx.amount).lt(0) ? "sent" : "received";

export const CARD_STATUS: Partial<Record<string, TextKey>> = {
  ACTIVE: "card:cardStatus.ACTIVE",
  PENDING: "card:cardStatus.PENDING",
  ISSUED: "card:cardStatus.ISSUED",
  FROZEN: "card:cardStatus.FROZEN",
  CLOSED: "card:cardStatus.CLOSED",
};
export const CARD_STATUS_INFO: Partial<Record<string, TextKey>> = {
  ACTIVE: "card:cardStatusInfo.ACTIVE",
  PENDING: "card:cardStatusInfo.PENDING",
  ISSUED: "card:cardStatusInfo.ISSUED",
  FROZEN: "card:cardStatusInfo.FROZEN",
  CLOSED: "card:cardStatusInfo.CLOSED",
};
export const CARD_STATUS_INFO_FALLBACK: TextKey = "card:cardStatusInfo.default";
export const CARD_STATUS_COLOR: Partial<Record<string, string>> = {
  ACTIVE: "#4ADE80",
  PENDING: "#FBBF24",
  ISSUED: "#FBBF24",
  FROZEN: "#7DD3FC",
  CLOSED: "#9CA3AF",
};
export const CARD_STATUS_COLOR_FALLBACK = "#F87171";
