/*
 * Polls for the outcome of an unconfirmed payment while the screen that uses the hook has focus.
 * Focus starts a watcher. Blur, unmount, a changed record or a resolved one in the store stops it.
 * The watcher runs one request at a time and sets the timer for the next after the previous one
 * has ended, so slow answers don't pile up.
 */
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

const POLL_INTERVAL_MS = 3000;

/** Polls the shop until it confirms the payment, while the app is in the foreground and online. */
function watchRecovery(record: MerchantPaymentRecovery, key: string): () => void {
  let isOver = false;
  let request: AbortController | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isUnresolved = () => {
    // Read afresh at each call, since `record` is a snapshot. If the key now holds a payment with
    // another hash, polling for this one ends.
    const stored = useMerchantPaymentRecoveryStore.getState().records[key];
    return stored?.txHash === record.txHash && !stored.resolved;
  };
  const canFetch = () =>
    !isOver &&
    appState.current() === "active" &&
    reachability.isConnected() !== false &&
    isUnresolved();

  const check = async () => {
    if (request || !canFetch()) return;
    clearTimeout(timer);
    const turn = (request = new AbortController());
    await refreshMerchantRecovery(record, turn.signal);
    // During the wait, `pause` may have dropped this request and a later check started its own. An
    // outdated turn must stop here, or it would clear the newer controller and set a second timer.
    if (request !== turn) return;
    request = undefined;
    if (canFetch()) timer = setTimeout(() => void check(), POLL_INTERVAL_MS);
  };
  const pause = () => {
    clearTimeout(timer);
    request?.abort();
    request = undefined;
  };
  const update = () => (canFetch() ? void check() : pause());
  const unsubscribers = [appState.onChange(update), reachability.onChange(update)];
  void check();
  return () => {
    isOver = true;
    pause();
    for (const stop of unsubscribers) stop();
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
