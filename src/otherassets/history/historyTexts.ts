// The text shown in each row of the other assets' history.
import {
  type OtherAssetsAsset,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import type { TextKey } from "@/i18n/keys";
import {
  TRANSACTION_AMOUNT_PREFIX,
  TRANSACTION_TEXT,
  type TransactionStatus,
  type TransactionTone,
} from "@/ui/history/transactionStatus";
import { hasTokenContractAddress } from "../assets/tokenContracts";
import { transferAmount } from "../assets/units";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { pendingRowRules } from "../chains/utxoHistory";
import { isLocalOtherAssetsHistoryRow } from "./localRows";

type Row = OtherAssetsHistoryRow;

const UTXO_CHAINS = [pendingRowRules("bitcoin"), pendingRowRules("zcash")];

/** If a transaction has failed, Tron's status is the contract's error, such as "OUT_OF_ENERGY". */
const hasFailed = ({ network, status = "" }: Row): boolean =>
  status === "FAILED" ||
  (network === "tron" && !["SUCCESS", "PENDING", ""].includes(status.toUpperCase()));

type RowTexts = {
  status: TransactionStatus;
  titleKey: TextKey;
  /** Undefined for the default text color. */
  titleTone?: TransactionTone;
  /** The chain lists the transfer as failed, so its amount wasn't paid. */
  isFailed: boolean;
};

const LOCAL_STATUS_TEXTS: Partial<Record<string, Pick<RowTexts, "titleKey" | "titleTone">>> = {
  pending: { titleKey: "common:sending", titleTone: "SENDING" },
  reverted: { titleKey: "otherAssets:transactions.status.failed", titleTone: "FAILED" },
  expired: { titleKey: "otherAssets:transactions.status.expired", titleTone: "EXPIRED" },
};

export function historyTexts(row: Row): RowTexts {
  const local = isLocalOtherAssetsHistoryRow(row) ? row.status : undefined;
  const isPending = local === "pending" || UTXO_CHAINS.some((chain) => chain.isPending(row));
  const isSend = row.transferType === "send";
  const status = isSend ? (isPending ? "SENDING" : "SENT") : isPending ? "RECEIVING" : "RECEIVED";
  const isFailed = local === undefined && hasFailed(row);
  return {
    status,
    titleKey: isFailed ? "otherAssets:transactionDetails.failed" : TRANSACTION_TEXT[status],
    ...LOCAL_STATUS_TEXTS[local ?? ""],
    isFailed,
  };
}

export const amountWithSign = (row: Row, decimals = row.decimal): string =>
  TRANSACTION_AMOUNT_PREFIX[row.transferType === "send" ? "SENT" : "RECEIVED"] +
  transferAmount(row, decimals);

function isAssetOf({ asset, symbol, contractAddress }: Row, option: OtherAssetsAsset): boolean {
  const isToken = hasTokenContractAddress(contractAddress);
  if (asset === option.id) return !isToken || option.standard !== "";
  return !isToken && !!symbol && symbol.toUpperCase() === option.symbol.toUpperCase();
}

/** The asset's symbol and token standard, such as "USDT-TRC20". */
export function assetCaption(row: Row): string {
  const option = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.network === row.network && isAssetOf(row, one),
  );
  const parts = option ? [option.symbol, option.standard] : [row.symbol || row.asset || ""];
  return parts.filter(Boolean).join("-").toUpperCase();
}
