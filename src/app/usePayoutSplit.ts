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

/** Tells the histories of the main chain which of their rows pay several swaps. */
export function usePayoutSplit(): void {
  // The relay tells its orders to a signature alone.
  const isInSight = useAfterPaint(usePayoutSplitStore(({ inSight }) => inSight > 0));
  const { ordersByHash, historyReady } = useSwapPayoutOrders(isInSight);
  useEffect(() => {
    // What is known stays while the histories are out of sight.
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
