// Brings the connection to DApps to life where there is one: without a saved session none of its code is loaded.
import { useEffect } from "react";
import { messageOf } from "@/base/failures/messageOf";
import { storage } from "@/base/storage/storage";
import { reachability } from "@/platform/reachability";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { pairingHolder } from "./pairingHolder";

/** Under which the kit keeps its sessions. */
const SAVED_SESSIONS = "wc@2:client:0.3//session";

async function hasSessions(): Promise<boolean> {
  try {
    const sessions: unknown = JSON.parse((await storage.getItem(SAVED_SESSIONS)) ?? "[]");
    return Array.isArray(sessions) && sessions.length > 0;
  } catch {
    return false;
  }
}

async function start(): Promise<void> {
  if (!(await hasSessions())) return;
  try {
    const { startWalletConnect } = await import("./request/answerRequest");
    await startWalletConnect();
  } catch (error) {
    console.error("[WalletConnect] init failed:", messageOf(error));
  }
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
    void start();
    // Does nothing while the service runs.
    const stop = reachability.onChange((connected) => {
      if (connected) void start();
    });
    return () => {
      stop();
      pairingHolder.serve(undefined);
    };
  }, [canStart, address, networkMode]);
}
