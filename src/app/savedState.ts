import { useSyncExternalStore } from "react";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import type { LoadStatus } from "@/base/storage/persistedStore";
import { useTwoFactorStore } from "@/security/verify/useTwoFactorStore";
import { useUserStore } from "@/user/accounts/useUserStore";

// What the lock and the gate before a payment go by. Before all of it has loaded, a wallet with a passcode
// looks like one without: no screen may show.
const STORES = [useUserStore, useAppSettingsStore, useTwoFactorStore].map(({ persist }) => persist);

function onStatus(listener: () => void): () => void {
  const unsubscribers = STORES.map((store) => store.onStatus(listener));
  return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
}

function status(): LoadStatus {
  const all = STORES.map((store) => store.status());
  const worst = (["damaged", "unreachable", "loading"] as const).find((one) => all.includes(one));
  return worst ?? "ready";
}

/** How the loading of the accounts and of the settings that guard them stands. */
export const useSavedStateStatus = (): LoadStatus => useSyncExternalStore(onStatus, status);

/** The first of them that waits for the user's word to start anew. */
export const useDamagedStore = () =>
  useSyncExternalStore(onStatus, () => STORES.find((store) => store.status() === "damaged"));

export const reloadSavedState = (): void => STORES.forEach((store) => store.retry());
