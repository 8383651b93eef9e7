import { useSyncExternalStore } from "react";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import type { LoadStatus } from "@/base/storage/persistedStore";
import { useTwoFactorStore } from "@/security/verify/useTwoFactorStore";
import { useUserStore } from "@/user/accounts/useUserStore";

// The lock and the verification before payments depend on these. Until all of them have loaded, a wallet with a
// passcode looks like one without, so no screen may show.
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

/** The loading status of the accounts and of the settings that protect them. */
export const useSavedStateStatus = (): LoadStatus => useSyncExternalStore(onStatus, status);

/** The first damaged store. It's only discarded if the user decides to start over. */
export const useDamagedStore = () =>
  useSyncExternalStore(onStatus, () => STORES.find((store) => store.status() === "damaged"));

export const reloadSavedState = (): void => STORES.forEach((store) => store.retry());
