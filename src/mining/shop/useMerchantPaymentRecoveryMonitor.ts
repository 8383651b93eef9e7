import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import {
  merchantRecoveryKey,
  refreshMerchantRecovery,
  useMerchantPaymentRecoveryStore,
  type MerchantPaymentRecovery,
} from "@/payments/checkout/recovery";
import { appState } from "@/platform/appState";
import { reachability } from "@/platform/reachability";

const PAUSE_MS = 3000;

/** Asks the shop about a payment until it has its money, while the screen is in use and the device can ask. */
function watchRecovery(record: MerchantPaymentRecovery, key: string): () => void {
  let isOver = false;
  let asking: AbortController | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isOpen = () => {
    const stored = useMerchantPaymentRecoveryStore.getState().records[key];
    return stored?.txHash === record.txHash && !stored.resolved;
  };
  const mayAsk = () =>
    !isOver && appState.current() === "active" && reachability.isConnected() !== false && isOpen();

  const check = async () => {
    if (asking || !mayAsk()) return;
    clearTimeout(timer);
    const turn = (asking = new AbortController());
    await refreshMerchantRecovery(record, turn.signal);
    if (asking !== turn) return;
    asking = undefined;
    if (mayAsk()) timer = setTimeout(() => void check(), PAUSE_MS);
  };
  const pause = () => {
    clearTimeout(timer);
    asking?.abort();
    asking = undefined;
  };
  const follow = () => (mayAsk() ? void check() : pause());
  const ends = [appState.onChange(follow), reachability.onChange(follow)];
  void check();
  return () => {
    isOver = true;
    pause();
    for (const end of ends) end();
  };
}

export function useMerchantPaymentRecoveryMonitor(
  record: MerchantPaymentRecovery | undefined,
): void {
  const key = record && merchantRecoveryKey(record.request, record.accountAddress);
  const isResolved = useMerchantPaymentRecoveryStore(
    ({ records }) => key === undefined || records[key]?.resolved === true,
  );
  useFocusEffect(
    useCallback(
      () => (record && key && !isResolved ? watchRecovery(record, key) : undefined),
      [record, key, isResolved],
    ),
  );
}
