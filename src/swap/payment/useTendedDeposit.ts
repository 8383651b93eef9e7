import { useEffect, useEffectEvent } from "react";
import type { SwapOrder } from "../relay/order";
import type { DepositPlace } from "./knownDeposit";
import { tendDeposit } from "./tendDeposit";

const EVERY_MS = 10_000;

/** Looks after an order's deposit as long as the relay has not seen it. */
export function useTendedDeposit(
  accountName: string,
  place: DepositPlace,
  order: SwapOrder | undefined,
): void {
  const isAwaited = order?.status === "pending" && !order.source_tx_hash;
  const tend = useEffectEvent(() => {
    if (!order) return;
    // A failed look proves nothing, and the next one follows.
    tendDeposit(accountName, place, order).catch(() => undefined);
  });
  useEffect(() => {
    if (!isAwaited) return undefined;
    tend();
    const timer = setInterval(tend, EVERY_MS);
    return () => clearInterval(timer);
  }, [isAwaited, accountName, place]);
}
