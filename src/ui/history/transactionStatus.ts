// Shared by the histories of all chains.
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import type { TextKey } from "@/i18n/keys";
import type { LineIconName } from "../icons/LineIcon";

/** What a transaction did, from the account's point of view. */
export const TRANSACTION_TYPE = { SEND: "SEND", RECEIVE: "RECEIVE", COINBASE: "COINBASE" } as const;
export type TransactionType = keyof typeof TRANSACTION_TYPE;

/** Whether a transaction is still in progress or has been mined. */
export const TRANSACTION_STATUS = {
  SENDING: "SENDING",
  SENT: "SENT",
  RECEIVING: "RECEIVING",
  RECEIVED: "RECEIVED",
  CONFIRMING: "CONFIRMING",
  COINBASE: "COINBASE",
} as const;
export type TransactionStatus = keyof typeof TRANSACTION_STATUS;

type Facts = {
  /** Negative until the transaction is mined. */
  txBlockHeight: number | undefined;
  isReceive: boolean;
  isCoinbase: boolean;
};

export function computeTransactionStatus({ txBlockHeight = 0, isReceive, isCoinbase }: Facts): {
  status: TransactionStatus;
} {
  if (txBlockHeight < 0) return { status: isReceive ? "RECEIVING" : "SENDING" };
  if (!isReceive) return { status: "SENT" };
  return { status: isCoinbase ? "COINBASE" : "RECEIVED" };
}

const PENDING: readonly TransactionStatus[] = ["SENDING", "RECEIVING", "CONFIRMING"];

export const isPendingTransactionStatus = (status: TransactionStatus): boolean =>
  PENDING.includes(status);

export const TRANSACTION_TEXT: Record<TransactionStatus, TextKey> = {
  SENDING: "common:sending",
  SENT: "common:sent",
  RECEIVING: "common:receiving",
  RECEIVED: "common:received",
  CONFIRMING: "common:confirming",
  COINBASE: "common:coinbase",
};

export const TRANSACTION_AMOUNT_PREFIX: Record<TransactionStatus, "+" | "-"> = {
  SENDING: "-",
  SENT: "-",
  RECEIVING: "+",
  RECEIVED: "+",
  CONFIRMING: "+",
  COINBASE: "+",
};

export const TRANSACTION_ADDRESS_PREFIX: Record<TransactionStatus, TextKey> = {
  SENDING: "wallet:accountOverview.to",
  SENT: "wallet:accountOverview.to",
  RECEIVING: "wallet:accountOverview.from",
  RECEIVED: "wallet:accountOverview.from",
  CONFIRMING: "wallet:accountOverview.from",
  COINBASE: "wallet:accountOverview.to",
};

export const TRANSACTION_ICON: Record<TransactionStatus, LineIconName> = {
  SENDING: "send",
  SENT: "send",
  RECEIVING: "receive",
  RECEIVED: "receive",
  CONFIRMING: "hourglass",
  COINBASE: "receive",
};

/** Keys for the colors of text and amounts: a status, an amount of zero, or an outcome that only other chains have. */
export type TransactionTone = TransactionStatus | "ZERO" | "FAILED" | "EXPIRED";

const tones = (sent: string, received: string, pending: string, dull: string) =>
  ({
    SENDING: pending,
    SENT: sent,
    RECEIVING: pending,
    RECEIVED: received,
    CONFIRMING: pending,
    COINBASE: received,
    ZERO: dull,
    FAILED: sent,
    EXPIRED: dull,
  }) satisfies Record<TransactionTone, string>;

export const TRANSACTION_COLOR: Record<ColorMode, Record<TransactionTone, string>> = {
  dark: tones(
    // The red used for backgrounds isn't readable on black.
    AppColors.errorLight,
    AppColors.amountReceive,
    AppColors.unconfirmStatus,
    AppColors.grayPrimary,
  ),
  light: tones(
    AppColorsLight.redPrimary,
    // The green of dark mode isn't readable on white.
    AppColorsLight.bonusText,
    AppColorsLight.unconfirmStatus,
    AppColorsLight.grayPrimary,
  ),
};
