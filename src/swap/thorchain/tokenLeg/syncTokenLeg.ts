// A sell's payment, as long as the relay has not seen it: did it arrive, and has the relay been told? Nothing is signed
// or sent here.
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

/** The relay knows the token's leg by an id of its own, and the account by its key on Ethereum. */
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

/** It may still be being sent, and one that was taken in a moment ago may not show yet. */
const MISSING_GRACE_PERIOD_MS = 2 * API_TIMEOUT;

/** Payments of orders that are over, and since when the node says that it doesn't have them. */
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
    // Its bytes are never sent again.
    if (Date.now() - since >= MISSING_GRACE_PERIOD_MS) {
      await useSwapNvtPaymentStore.getState().clearUnsent(scope, kept.txHash);
    }
    return;
  }
  const { txHash, submitted } = recordOf(scope) ?? {};
  if (txHash && submitted) await notifyTokenLeg(accountName, networkMode, order, txHash);
}

/** By the status alone: the transaction that the order shows may be what this device has put there. */
export function useSyncTokenLeg(order: ThorchainOrder | undefined): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isDue =
    order !== undefined &&
    isThorchainSell(order) &&
    (isThorchainAwaitingPayment(order.status) || isThorchainTerminalStatus(order.status));
  const sync = useEffectEvent(() => {
    if (!account || !order) return;
    // A failed look proves nothing, and the next one follows.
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
