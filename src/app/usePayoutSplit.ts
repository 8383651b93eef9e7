import { useEffect } from "react";
import { useAfterPaint } from "@/base/async/useAfterPaint";
import type { MainChainHistoryRow } from "@/chain/wallet/history/historyRow";
import { usePayoutSplitStore } from "@/chain/wallet/history/payoutSplit";
import { expandSwapPayoutTransactions } from "@/swap/relay/payouts";
import { useSwapPayoutOrders } from "@/swap/relay/useSwapPayoutOrders";

const txIdOf = ({ txId }: MainChainHistoryRow) => txId;
const nvtOf = ({ nvt }: MainChainHistoryRow) => nvt;
const withSplit = (row: MainChainHistoryRow, recvAmount: string, swapId: string) => ({
  ...row,
  swapId,
  nvt: { ...row.nvt, recvAmount, sendAmount: "0" },
});

/** Tells the main chain's histories which of their rows pay out several swaps. */
export function usePayoutSplit(): void {
  // The relay only lists orders in response to signed requests, so nothing is requested until a history is visible.
  const isInSight = useAfterPaint(usePayoutSplitStore(({ inSight }) => inSight > 0));
  const { ordersByHash, historyReady } = useSwapPayoutOrders(isInSight);
  useEffect(() => {
    // While no history is visible, the last result stays.
    if (!historyReady) return;
    usePayoutSplitStore.setState({
      split: (transactions) =>
        expandSwapPayoutTransactions({
          transactions,
          historyReady,
          ordersByHash,
          txId: txIdOf,
          nvt: nvtOf,
          withSplit,
        }),
    });
  }, [ordersByHash, historyReady]);
}
