/*
 * Gathers what is shown about one order and runs the side effects of tracking it. The polled order
 * feeds the synced deposit, whose hash feeds the receipt watch, and what they find is folded into
 * the returned flags. Loaded orders also go to handleSwapEnd, and their stage durations are saved
 * in the store. The closing flag is handed on to the order query, the deposit sync and the clock.
 */
import { useEffect, useState } from "react";
import { useServiceNow } from "@/base/http/useServiceNow";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { useOtherAssetsStore, useSwapStepDurations } from "@/user/otherAssets/useOtherAssetsStore";
import { isUsdtGaslessSwapOrder } from "../gasless/payload";
import { useTronNonceWait } from "../gasless/useSwapGaslessCooldownStore";
import { txHashOf } from "../payment/knownDeposit";
import { payFromWallet } from "../payment/payFromWallet";
import { notifyDepositOnce } from "../payment/syncDeposit";
import { useSwapNvtPayment } from "../payment/useSwapNvtPayment";
import { nativeTermsOf } from "../progress/useSwapWallet";
import { useSyncedDeposit } from "../progress/useSyncedDeposit";
import { isSwapGaslessFailedBeforeBroadcast, isSwapStageSettled } from "../relay/order";
import { SWAP_POLL_MS, useSwapOrder } from "../relay/orderQueries";
import { nextPersistedSwapStageDurations, resolveSwapStageDurations } from "../relay/stages";
import { useOrderSides } from "../relay/useOrderSides";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { handleSwapEnd } from "./handleSwapEnd";
import type { OtherAssetsSwapStatusParams } from "./statusParams";
import { useReceiptWatch } from "./useReceiptWatch";

/** Tracks an order until it ends, and does this device's part, such as reporting the deposit to the relay. */
export function useSwapStatus(params: OtherAssetsSwapStatusParams, closing: boolean) {
  const { swapId } = params;
  const networkMode = useCurrentAccountNetworkMode();
  const query = useSwapOrder(networkMode, swapId, SWAP_POLL_MS, !closing);
  const order = query.data?.order;
  const { wallet, place, deposit } = useSyncedDeposit(order, swapId, !closing);
  const { accountName } = wallet;
  const sides = useOrderSides(order, params);
  const payment = useSwapNvtPayment(order, sides.identifier);
  const [isPaying, setIsPaying] = useState(false);

  // Without a deposit in the sent state, the watch follows the hash that came with the screen's
  // params.
  const sentHash = deposit.state === "sent" ? deposit.txHash : undefined;
  const receipt = useReceiptWatch(order, place, deposit, sentHash ?? params.broadcastHash);

  // Such a failure is possible while the status itself isn't settled, so both are checked. Either
  // one freezes the durations.
  const hasFailed = order !== undefined && isSwapGaslessFailedBeforeBroadcast(order);
  const isFrozen = hasFailed || isSwapStageSettled(order?.status);

  // Runs again for every new order object, so handleSwapEnd must cope with seeing the same ended
  // order repeatedly.
  useEffect(() => {
    if (order) handleSwapEnd(accountName, place, order);
  }, [accountName, place, order]);

  const persisted = useSwapStepDurations(swapId);
  useEffect(() => {
    if (!order) return;
    const { status, created_at, updated_at, status_at } = order;
    const times = { status, createdAt: created_at, updatedAt: updated_at, statusAt: status_at };
    // Saving changes persisted, which reruns this effect. So next has to be empty once there's
    // nothing new to save, or the effect would loop.
    const next = nextPersistedSwapStageDurations({ ...times, persisted });
    if (next) useOtherAssetsStore.getState().setSwapStepDurations(swapId, next);
  }, [order, persisted, swapId]);
  const relay = getSwapRelayUrl(networkMode);
  const now = useServiceNow(relay, order && !isFrozen && !closing ? Infinity : 0);
  const durations =
    order &&
    resolveSwapStageDurations({
      status: order.status,
      createdAt: order.created_at,
      updatedAt: order.updated_at,
      statusAt: order.status_at,
      now,
      isFrozen,
      persisted,
    });
  // An order that failed before broadcast, or was cancelled without a source transaction, has no
  // payment whose stages could be timed.
  const isUntimed = hasFailed || (order?.status === "cancelled" && !order.source_tx_hash);

  // Lets the wallet make its next deposit on Tron once the nonce of this order's deposit is used.
  const forwarderAddress =
    order?.gasless?.domain?.verifyingContract ?? order?.gasless?.relay_address;
  useTronNonceWait({
    networkMode,
    walletAddress: wallet.payer,
    contracts: forwarderAddress ? { forwarderAddress } : undefined,
    enabled: wallet.chain === "tron" && isUsdtGaslessSwapOrder(order, order?.gasless),
    currentSwapId: swapId,
  });

  const isAwaited = order?.status === "pending" && !order.source_tx_hash;
  // An unknown deposit made through the relay doesn't raise the flag by itself. For that one, only
  // a notFound from the receipt watch does.
  const isOutcomeUnknown = deposit.state === "unknown" && deposit.method !== "relay";
  // For a sell, this executes the token payment. For a buy, it pays from the wallet, provided that
  // there are native terms. Both ways report the new hash through notifyDepositOnce.
  const checkDeposit = async () => {
    if (!order) return;
    if (order.direction === "sell_nvt") {
      const txHash = await payment.execute();
      return notifyDepositOnce(accountName, place, order, txHash);
    }
    const terms = nativeTermsOf(wallet, order);
    if (!terms) return;
    // Only some deposit states carry a hash. For the others, this is undefined.
    const { txHash: paid } = deposit as { txHash?: string };
    setIsPaying(true);
    const result = await payFromWallet(terms);
    setIsPaying(false);
    // useReceiptWatch ignores a finding whose hash differs from the known deposit's, so the
    // failure is recorded under the deposit's hash and not under a new one.
    if (result.kind === "failed") receipt.setFailed(paid ?? "");
    if (result.kind !== "sent") return;
    // The old finding was about the previous attempt, so it's cleared before the new deposit is
    // reported.
    receipt.clear();
    await notifyDepositOnce(accountName, place, order, result.txHash);
  };

  return {
    query,
    order,
    wallet,
    sides,
    /** The token payment of a sell, once it's signed. */
    payment: payment.record?.txHash ? payment : undefined,
    hasFailed,
    isSettled: isSwapStageSettled(order?.status),
    durations: isUntimed ? undefined : durations,
    /** It isn't known yet whether the deposit will arrive. */
    isDepositOutcomeUnknown: isAwaited && (isOutcomeUnknown || receipt.finding === "notFound"),
    isChecking: payment.isPending || isPaying,
    checkDeposit: () => void checkDeposit(),
    /** The deposit failed and can be paid again. */
    isDepositFailed: receipt.finding === "failed",
    sourceHash: order?.source_tx_hash || txHashOf(deposit),
  };
}

export type SwapStatus = ReturnType<typeof useSwapStatus>;
