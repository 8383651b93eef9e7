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

/** Lets the main chain's histories show a row for each swap if one transfer pays out several. */
export function usePayoutSplit(): void {
  // Fetching the orders requires signed requests, so it waits until a history is visible.
  const isInSight = useAfterPaint(usePayoutSplitStore(({ inSight }) => inSight > 0));
  const { ordersByHash, historyReady } = useSwapPayoutOrders(isInSight);
  useEffect(() => {
    // Keep the last result while the orders are loading, or while no history is visible.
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
