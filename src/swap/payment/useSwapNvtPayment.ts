/*
 * Puts a relay sell order into the form that `useTokenOrderPayment` works with. `matches` judges
 * by the order the hook was given, while `assertPayable` and `readDeposit` fetch it from the relay
 * again on each call. The token fee is compared with the configuration held at the moment of the
 * check, not with the one last rendered.
 */
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { isSwapCountdownExpired } from "../relay/expiry";
import { swapCreatedAtMs, type SwapOrder } from "../relay/order";
import { getSwapOrder } from "../relay/swapRelayClient";
import { isPayableAs } from "./payableOrder";
import type { TokenOrder } from "./tokenPayment";
import {
  getSwapNvtGasFee,
  matchesSwapNvtPayment,
  SwapNvtPaymentError,
  type SwapNvtPaymentChoice,
} from "./tokenPaymentRules";
import { useTokenOrderPayment } from "./useTokenOrderPayment";

/** Whether the fee in the token has changed since the user saw it. */
export function hasTokenFeeChanged(
  networkMode: string,
  { gasless, identifier, fee }: SwapNvtPaymentChoice,
) {
  if (!gasless) return false;
  const { serverConfig, context } = useServerConfigStore.getState();
  // A configuration loaded for another network counts as a change. So does a withdrawn offer: with
  // a chosen fee of "500", both "600" and undefined differ from it.
  return (
    (context !== null && context.networkMode !== networkMode) ||
    getSwapNvtGasFee(serverConfig, networkMode, identifier) !== fee
  );
}

const toTokenOrder = (order: SwapOrder, identifier: string, networkMode: string): TokenOrder => ({
  swapId: order.swap_id,
  amount: order.amount_in ?? "",
  depositAddress: order.deposit_address ?? "",
  createdAt: swapCreatedAtMs(order),
  isPayable: order.status === "pending" && !order.source_tx_hash,
  matches: (choice) => matchesSwapNvtPayment(choice, order, identifier),
  // If the fetch fails, its own error gets through; "changed" is thrown only after the relay has
  // answered.
  assertPayable: async (choice) => {
    const { order: fresh } = await getSwapOrder(networkMode, order.swap_id);
    const now = swapRelayNow(networkMode);
    // The fresh order is compared twice: with the terms chosen for the payment, and with the order
    // as the screen had it.
    const isPayable =
      matchesSwapNvtPayment(choice, fresh, identifier) && isPayableAs(fresh, order, now);
    if (!isPayable || hasTokenFeeChanged(networkMode, choice))
      throw new SwapNvtPaymentError("changed");
  },
  readDeposit: async () => {
    const { order: fresh } = await getSwapOrder(networkMode, order.swap_id);
    const { status, remaining_seconds: left, expires_at: end, source_tx_hash: txHash } = fresh;
    const now = swapRelayNow(networkMode);
    // A pending order whose countdown has run out is no longer awaited. The hash is reported
    // independently, so an order can have one and still be awaited.
    const isAwaited = status === "pending" && !isSwapCountdownExpired(left, end, now);
    return { txHash: txHash || undefined, isAwaited };
  },
});

/** Pays the deposit of a sell. */
export function useSwapNvtPayment(order: SwapOrder | undefined, identifier: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const isSell = order?.direction === "sell_nvt";
  // A buy or a missing order becomes undefined instead of an early return, because React needs the
  // hook below to be called on every render.
  const tokenOrder = isSell ? toTokenOrder(order, identifier, networkMode) : undefined;
  return useTokenOrderPayment(tokenOrder, identifier);
}

export type SwapNvtPayment = ReturnType<typeof useSwapNvtPayment>;
