import { queryClient } from "@/base/query/queryClient";
import { useTransactionRecordStore, type RecentTransaction } from "./useTransactionRecordStore";

/** Time for the node to take the payment into balances and history. */
const REFRESH_AFTER_MS = 3000;

/** Once for each payment in KELV that went through, also when its screen has gone. */
export function noteSentPayment({
  recipientAddress,
  amount,
  ...sender
}: Omit<RecentTransaction, "timestamp">): void {
  const record = { ...sender, timestamp: Date.now() };
  const { addTransactionRecord, addRecentTransaction } = useTransactionRecordStore.getState();
  addTransactionRecord(record);
  addRecentTransaction({ ...record, recipientAddress, amount });
  setTimeout(() => void queryClient.invalidateQueries(), REFRESH_AFTER_MS);
}
