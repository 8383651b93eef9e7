// Checks whether a sell's payment has arrived, and tells the relay if it has. No payment is signed or sent here.
import { useEffect, useEffectEvent } from "react";
import { API_TIMEOUT } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { notifyDepositOnce } from "../../payment/syncDeposit";
import { useSwapNvtPaymentStore } from "../../payment/useSwapNvtPaymentStore";
import {
  isThorchainAwaitingPayment,
  isThorchainSell,
  isThorchainTerminalStatus,
  type ThorchainOrder,
} from "../relay/thorchainOrder";

const SYNC_INTERVAL_MS = 10_000;

/** The relay knows the token leg by its own ID, and the account by its Ethereum key. */
export async function notifyTokenLeg(
  accountName: string,
  networkMode: NetworkMode,
  { legs }: Pick<ThorchainOrder, "legs">,
  txHash: string,
): Promise<void> {
  const id = legs?.nvt?.id;
  if (!id) return;
  await notifyDepositOnce(accountName, { networkMode }, { swap_id: id, chain: "ethereum" }, txHash);
}

/**
 * How long a payment must be missing from the node before its record is removed. Until then, sending may still be in
 * progress, or the node may have accepted the payment too recently to find it.
 */
const MISSING_GRACE_PERIOD_MS = 2 * API_TIMEOUT;

/** By transaction hash: when the node first couldn't find the payment of an order that has ended. */
const missedSince = new Map<string, number>();

async function syncTokenLeg(
  accountName: string,
  networkMode: NetworkMode,
  accountAddress: string,
  order: ThorchainOrder,
): Promise<void> {
  await useSwapNvtPaymentStore.persist.whenLoaded();
  const { lookUpTokenPayment, recordOf } = await import("../../payment/tokenPayment");
  const scope = { networkMode, accountAddress, swapId: order.id };
  const kept = recordOf(scope);
  const isOver = isThorchainTerminalStatus(order.status);
  if (!kept?.txHash || (isOver && kept.submitted)) return;
  const result = await lookUpTokenPayment(scope);
  if (isOver && result && "isMissing" in result) {
    const since = missedSince.get(kept.txHash) ?? Date.now();
    missedSince.set(kept.txHash, since);
    // Removing the record is safe, since a payment is never sent again once its order has ended.
    if (Date.now() - since >= MISSING_GRACE_PERIOD_MS) {
      await useSwapNvtPaymentStore.getState().clearUnsent(scope, kept.txHash);
    }
    return;
  }
  const { txHash, submitted } = recordOf(scope) ?? {};
  if (txHash && submitted) await notifyTokenLeg(accountName, networkMode, order, txHash);
}

/** Runs even if the order already shows a payment, since this device may have added the payment's hash itself. */
export function useSyncTokenLeg(order: ThorchainOrder | undefined): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isDue =
    order !== undefined &&
    isThorchainSell(order) &&
    (isThorchainAwaitingPayment(order.status) || isThorchainTerminalStatus(order.status));
  const sync = useEffectEvent(() => {
    if (!account || !order) return;
    // A failed check proves nothing, and it's repeated soon anyway.
    syncTokenLeg(account.name, networkMode, account.shortAddress ?? "", order).catch(
      () => undefined,
    );
  });
  const orderId = order?.id;
  useEffect(() => {
    if (!isDue) return undefined;
    sync();
    const timer = setInterval(sync, SYNC_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isDue, orderId, networkMode]);
}
