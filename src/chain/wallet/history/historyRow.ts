// What the rows of main chain histories show, and which rows are left out.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { formatKelv } from "@/base/amounts/kelv";
import type { TextKey } from "@/i18n/keys";
import {
  computeTransactionStatus,
  isPendingTransactionStatus,
  TRANSACTION_AMOUNT_PREFIX,
  TRANSACTION_TEXT,
  TRANSACTION_TYPE,
  type TransactionStatus,
  type TransactionType,
} from "@/ui/history/transactionStatus";
import { tokenAmount } from "../../tokens/tokenAmount";

/** What a transaction did with a user token. Amounts are in the token's sub-units. */
export type TokenPart = {
  identifier?: string;
  operation?: string;
  sendAmount?: string;
  recvAmount?: string;
  symbol?: string;
  unitScale?: string | number;
};

/** Amounts are in KELV sub-units. */
export type MainChainHistoryRow = {
  txId: string;
  userSentAmount?: string;
  userReceivedAmount?: string;
  /** Only in histories of legacy accounts. */
  fee?: string;
  txType?: string;
  /** Negative until the transaction is mined. */
  blockHeight?: number;
  timestamp?: number | string;
  nvt?: TokenPart;
  /** Set if the transaction paid out several swaps, and the row is for one of them. */
  swapId?: string;
};

/** One transaction may have several rows, each for one swap. */
export const swapPayoutRowKey = (txId: string, swapId: string | undefined): string =>
  swapId ? `${txId}:${swapId}` : txId;

/** The transaction hasn't been mined yet. */
export const isPendingRow = ({ blockHeight = 0 }: MainChainHistoryRow): boolean => blockHeight < 0;

const COINBASE = "coinbase";
const TRANSFER = "transfer";

/** Titles for what issuers do with a token. */
const OPERATION_TEXT: Partial<Record<string, TextKey>> = {
  registration: "wallet:nvt.registered",
  reregistration: "wallet:nvt.reregistered",
  mint: "wallet:nvt.minted",
  burn: "wallet:nvt.burned",
};

const netAmount = (received: DecimalInput, sent: DecimalInput) => bn(received).minus(bn(sent));

/** `sent` and `received` are in KELV sub-units. They're ignored if the transaction is about a token. */
export function transactionTypeOf(
  nvt: TokenPart | null | undefined,
  { isCoinbase, sent, received }: { isCoinbase: boolean; sent?: string; received?: string },
): TransactionType {
  if (nvt) {
    if (["mint", "registration", "reregistration"].includes(nvt.operation ?? "")) return "RECEIVE";
    if (nvt.operation === "burn") return "SEND";
    return netAmount(nvt.recvAmount, nvt.sendAmount).gt(0) ? "RECEIVE" : "SEND";
  }
  if (isCoinbase) return "COINBASE";
  return netAmount(received, sent).gt(0) ? "RECEIVE" : "SEND";
}

type TransactionItemProps = {
  status: TransactionStatus;
  titleKey: TextKey;
  /** With its sign. */
  amount: string;
  isZero: boolean;
  unit: string;
};

export function historyItemProps(row: MainChainHistoryRow): TransactionItemProps {
  const { nvt, userSentAmount: sent, userReceivedAmount: received, blockHeight } = row;
  const isCoinbase = row.txType === COINBASE;
  const type = transactionTypeOf(nvt, { isCoinbase, sent, received });
  const { status } = computeTransactionStatus({
    txBlockHeight: blockHeight,
    isReceive: type !== TRANSACTION_TYPE.SEND,
    isCoinbase,
  });
  const isPending = isPendingTransactionStatus(status);
  const sign = TRANSACTION_AMOUNT_PREFIX[status];
  if (nvt) {
    const moved = tokenAmount(netAmount(nvt.recvAmount, nvt.sendAmount).abs(), nvt.unitScale);
    const isNetZero = moved.isZero();
    return {
      status,
      titleKey: (!isPending && OPERATION_TEXT[nvt.operation ?? ""]) || TRANSACTION_TEXT[status],
      amount: isNetZero ? "0" : sign + formatBalanceDisplay(moved),
      isZero: isNetZero && !isPending,
      unit: nvt.symbol ?? "",
    };
  }
  const moved =
    status === "COINBASE" ? bn(row.fee).plus(bn(received)) : netAmount(received, sent).abs();
  return {
    status,
    titleKey: TRANSACTION_TEXT[status],
    amount: sign + formatKelv(moved),
    isZero: false,
    unit: "KELV",
  };
}

/**
 * While a transaction is being mined, the node may list it twice. This removes the pending row, since it would look
 * like another payment.
 */
export function withoutMinedPending(
  rows: readonly MainChainHistoryRow[],
): readonly MainChainHistoryRow[] {
  const waiting = new Set(rows.filter(isPendingRow).map(({ txId }) => txId));
  if (waiting.size === 0) return rows;
  const idOf = ({ txId, nvt }: MainChainHistoryRow) => `${txId} ${nvt?.identifier ?? ""}`;
  const inBlock = rows.filter((row) => waiting.has(row.txId) && !isPendingRow(row)).map(idOf);
  return rows.filter((row) => !isPendingRow(row) || !inBlock.includes(idOf(row)));
}

/** Whether the balance stayed the same, because the account only moved its own coins. */
export function isZeroNetHistoryTx(row: Omit<MainChainHistoryRow, "txId">): boolean {
  const { nvt, txType, userSentAmount, userReceivedAmount } = row;
  if (nvt) {
    const isTransfer = !nvt.operation || nvt.operation === TRANSFER;
    return isTransfer && netAmount(nvt.recvAmount, nvt.sendAmount).isZero();
  }
  return txType !== COINBASE && netAmount(userReceivedAmount, userSentAmount).isZero();
}
