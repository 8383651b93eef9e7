import { useEffect, useState } from "react";
import { isDerivableAccount } from "@/otherassets/derived/walletOwner";
import { waitForSecretStores } from "@/security/vault/secretHolders";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { ensureDerivedWallets } from "./ensureDerivedWallets";

/**
 * Mounted once, by `BackgroundJobs`. Creates the current account's missing wallets, at most once per account and app
 * start.
 */
export function useEnsureDerivedWallets(): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isVaultReady = useVaultStore((state) => state.isReady);
  const [started] = useState(() => new Set<string>());

  useEffect(() => {
    if (!isVaultReady || !isDerivableAccount(account)) return undefined;
    let isCurrent = true;
    // While the stores are still loading, existing wallets would seem to be missing.
    void waitForSecretStores().then(() => {
      const key = `${networkMode}|${account.name}`;
      if (!isCurrent || started.has(key)) return;
      started.add(key);
      void ensureDerivedWallets(account, networkMode);
    });
    return () => {
      isCurrent = false;
    };
  }, [account, networkMode, isVaultReady, started]);
}
