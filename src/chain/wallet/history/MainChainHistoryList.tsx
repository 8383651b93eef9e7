import type { ComponentProps } from "react";
import { HistoryList } from "@/ui/history/HistoryList";
import { type MainChainHistoryRow, swapPayoutRowKey } from "./historyRow";
import { TransactionHistoryItem } from "./TransactionHistoryItem";

type Props = Omit<
  ComponentProps<typeof HistoryList<MainChainHistoryRow>>,
  "keyOf" | "timeOf" | "renderRow"
>;

/** A history on the main chain: everything in an account, only its KELV, or only one of its tokens. */
export const MainChainHistoryList = (props: Props) => (
  <HistoryList {...props} keyOf={rowKeyOf} timeOf={timestampOf} renderRow={renderTransaction} />
);

const rowKeyOf = ({ txId, swapId }: MainChainHistoryRow) => swapPayoutRowKey(txId, swapId);
const timestampOf = ({ timestamp }: MainChainHistoryRow) => timestamp;
const renderTransaction = (row: MainChainHistoryRow) => (
  <TransactionHistoryItem transaction={row} />
);
