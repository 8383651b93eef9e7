import type { UtxoTxReceipt } from "../../chains/records";
import type { ReceiptSummary } from "../historyAdapter";

export const summaryOf = ({
  status,
  fee,
  blockNumber,
  confirmations,
}: UtxoTxReceipt): ReceiptSummary => ({
  status,
  fee,
  blockHeight: status === "success" ? blockNumber : undefined,
  confirmations,
});
