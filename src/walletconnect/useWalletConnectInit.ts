// Starts WalletConnect if there is a saved session, or when a pairing link is opened. Otherwise, this doesn't load the
// kit.
import { useEffect } from "react";
import { messageOf } from "@/base/errors/messageOf";
import { storage } from "@/base/storage/storage";
import { appState } from "@/platform/appState";
import { reachability } from "@/platform/reachability";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { pairingHolder } from "./pairingHolder";
import { useWalletConnectStore } from "./useWalletConnectStore";

/** The key under which the kit saves its sessions. */
const SAVED_SESSIONS = "wc@2:client:0.3//session";

async function hasSessions(): Promise<boolean> {
  try {
    const sessions: unknown = JSON.parse((await storage.getItem(SAVED_SESSIONS)) ?? "[]");
    return Array.isArray(sessions) && sessions.length > 0;
  } catch {
    return false;
  }
}

const isRunning = () => useWalletConnectStore.getState().isInitialized;

/** Resolves to false if the start has to be retried. */
async function start(): Promise<boolean> {
  if (isRunning() || !(await hasSessions())) return true;
  try {
    const { startWalletConnect } = await import("./request/answerRequest");
    await startWalletConnect();
  } catch (error) {
    console.error("[WalletConnect] init failed:", messageOf(error));
  }
  return isRunning();
}

const START_RETRY_DELAY_MS = 30_000;

/** Keeps trying to start the service. Returns a function that stops this. */
function startWithRetries(): () => void {
  let isWanted = true;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tryStart = async () => {
    const isDone = await start();
    clearTimeout(timer);
    if (isDone || !isWanted) return;
    timer = setTimeout(() => {
      // Returning to the foreground starts the service anyway.
      if (appState.current() !== "background") void tryStart();
    }, START_RETRY_DELAY_MS);
  };
  void tryStart();
  const unsubscribers = [
    reachability.onChange((connected) => connected && void tryStart()),
    appState.onChange((state) => state === "active" && void tryStart()),
  ];
  return () => {
    isWanted = false;
    clearTimeout(timer);
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}

async function pair(uri: string): Promise<void> {
  const { pairWithDapp } = await import("./request/answerRequest");
  await pairWithDapp(uri);
}

export function useWalletConnectInit(): void {
  const address = useVexaAccount(useCurrentAccount()?.name)?.address;
  const networkMode = useCurrentAccountNetworkMode();
  const isVaultReady = useVaultStore((state) => state.isReady);
  const canStart = isVaultReady && !!address;
  useEffect(() => {
    if (!canStart) return undefined;
    pairingHolder.serve(pair);
    const stop = startWithRetries();
    return () => {
      stop();
      pairingHolder.serve(undefined);
    };
  }, [canStart, address, networkMode]);
}
