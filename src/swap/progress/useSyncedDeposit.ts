import { useEffect, useEffectEvent } from "react";
import { syncDeposit } from "../payment/syncDeposit";
import { useKnownDeposit } from "../payment/useKnownDeposit";
import { hasSwapDepositBroadcast, isSwapExpiredOrCanceled, type SwapOrder } from "../relay/order";
import { useLateSwapOrder } from "../relay/orderQueries";
import { useDepositPlace, useSwapWallet } from "./useSwapWallet";

const SYNC_INTERVAL_MS = 10_000;

/**
 * What this device knows about an order's deposit. Keeps checking on the deposit until the relay has seen it. If a
 * deposit may have been sent but the order expires or is canceled, polls the order until the money is refunded.
 */
export function useSyncedDeposit(order: SwapOrder | undefined, swapId: string, isShown = true) {
  const wallet = useSwapWallet(order);
  const { accountName, networkMode } = wallet;
  const place = useDepositPlace(wallet, swapId);
  const deposit = useKnownDeposit(place);

  const mayBePaid = deposit.state === "sent" || deposit.state === "unknown";
  const isLate =
    order !== undefined &&
    isSwapExpiredOrCanceled(order.status) &&
    (mayBePaid || hasSwapDepositBroadcast(order));
  useLateSwapOrder(networkMode, swapId, isShown && isLate);

  const isAwaited = (order?.status === "pending" || isLate) && !order?.source_tx_hash;
  const sync = useEffectEvent(() => {
    if (!order) return;
    // If a check fails, the next one is only seconds away.
    syncDeposit(accountName, place, order).catch(() => undefined);
  });
  useEffect(() => {
    if (!isShown || !isAwaited) return undefined;
    sync();
    const timer = setInterval(sync, SYNC_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isShown, isAwaited, accountName, place]);

  return { wallet, place, deposit };
}
