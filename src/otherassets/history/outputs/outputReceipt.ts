import type { OutputTxReceipt } from "../../chains/records";
import type { ReceiptSummary } from "../chainAdapter";

export const summaryOf = ({
  status,
  fee,
  blockNumber,
  confirmations,
}: OutputTxReceipt): ReceiptSummary => ({
  status,
  fee,
  blockHeight: status === "success" ? blockNumber : undefined,
  confirmations,
});
