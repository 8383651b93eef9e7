import { useEffect } from "react";
import { useAirdropStore } from "@/otherassets/store/useAirdropStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  useGaslessSwapPollOnly,
  useLastCompletedSwapId,
  useOtherAssetsStore,
} from "@/user/otherAssets/useOtherAssetsStore";
import { useSyncedDeposit } from "../progress/useSyncedDeposit";
import {
  isSwapGaslessFailedBeforeBroadcast,
  isSwapPayoutComplete,
  isUnpaidRelaySwap,
} from "../relay/order";
import { isTerminalSwapStatus, useWatchedSwapOrder } from "../relay/orderQueries";
import { handleSwapEnd } from "../status/handleSwapEnd";

/** Polls an active swap, and removes it from the account's list once it has ended. */
export function useActiveSwapWatch(accountName: string, swapId: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const { data: order } = useWatchedSwapOrder(networkMode, swapId);
  const { place, deposit } = useSyncedDeposit(order, swapId);
  const isPollOnly = useGaslessSwapPollOnly(accountName, networkMode, swapId);

  const isTerminal = isTerminalSwapStatus(order?.status);
  const hasFailed = order !== undefined && isSwapGaslessFailedBeforeBroadcast(order);
  const isOver = isTerminal || hasFailed;
  useEffect(() => {
    if (!order || !isOver || !accountName) return;
    handleSwapEnd(accountName, place, order);
    useOtherAssetsStore.getState().setSwapStepDurations(swapId, undefined);
  }, [accountName, place, order, isOver, swapId]);

  return {
    order,
    isTerminal,
    hasFailed,
    /** As far as the wallet knows, the deposit hasn't been paid yet. */
    isUnpaid: deposit.state !== "sent" && (!order || isUnpaidRelaySwap(order)),
    /** A swap can't be dismissed while the relay's forwarder may have its deposit. */
    dismissActive: () => {
      if (!accountName || isPollOnly) return;
      const { removeActiveSwapId, setSwapStepDurations } = useOtherAssetsStore.getState();
      removeActiveSwapId(accountName, networkMode, swapId);
      setSwapStepDurations(swapId, undefined);
    },
  };
}

/** The account's most recently completed swap. */
export function useCompletedSwapWatch(accountName: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const completedSwapId = useLastCompletedSwapId(accountName, networkMode);
  const { data: order } = useWatchedSwapOrder(networkMode, completedSwapId ?? "");
  const isPaidOut = isSwapPayoutComplete(order?.status);
  useEffect(() => {
    if (!isPaidOut || !completedSwapId) return;
    useAirdropStore.getState().addPendingSwapId(accountName, networkMode, completedSwapId);
  }, [accountName, networkMode, completedSwapId, isPaidOut]);
  return {
    completedSwapId,
    order,
    dismissCompleted: () =>
      useOtherAssetsStore.getState().setLastCompletedSwapId(accountName, networkMode, ""),
  };
}
