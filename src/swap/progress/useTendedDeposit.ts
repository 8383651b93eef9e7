import { useEffect, useEffectEvent } from "react";
import { tendDeposit } from "../payment/tendDeposit";
import { useKnownDeposit } from "../payment/useKnownDeposit";
import { hasSwapDepositBroadcast, hasSwapRunOut, type SwapOrder } from "../relay/order";
import { useLateSwapOrder } from "../relay/orderQueries";
import { useDepositPlace, useSwapWallet } from "./useSwapWallet";

const EVERY_MS = 10_000;

/**
 * What this device knows of an order's deposit. Looks after it as long as the relay has not seen it, and follows an
 * order that has ended before that until the money is back.
 */
export function useTendedDeposit(order: SwapOrder | undefined, swapId: string, isShown = true) {
  const wallet = useSwapWallet(order);
  const { accountName, networkMode } = wallet;
  const place = useDepositPlace(wallet, swapId);
  const deposit = useKnownDeposit(place);

  const isPaid = deposit.state === "sent" || deposit.state === "open";
  const isLate =
    order !== undefined &&
    hasSwapRunOut(order.status) &&
    (isPaid || hasSwapDepositBroadcast(order));
  useLateSwapOrder(networkMode, swapId, isShown && isLate);

  const isAwaited = (order?.status === "pending" || isLate) && !order?.source_tx_hash;
  const tend = useEffectEvent(() => {
    if (!order) return;
    // A failed look proves nothing, and the next one follows.
    tendDeposit(accountName, place, order).catch(() => undefined);
  });
  useEffect(() => {
    if (!isShown || !isAwaited) return undefined;
    tend();
    const timer = setInterval(tend, EVERY_MS);
    return () => clearInterval(timer);
  }, [isShown, isAwaited, accountName, place]);

  return { wallet, place, deposit };
}
