import { useEffect, useState } from "react";
import { isDerivableAccount } from "@/otherassets/derived/walletOwner";
import { waitForSecretStores } from "@/security/vault/secretHolders";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { ensureDerivedWallets } from "./ensureDerivedWallets";

/** Mounted once, by the root. Each account has its wallets looked after once in a run of the app. */
export function useEnsureDerivedWallets(): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isVaultReady = useVaultStore((state) => state.isReady);
  const [started] = useState(() => new Set<string>());

  useEffect(() => {
    if (!isVaultReady || !isDerivableAccount(account)) return undefined;
    let isCurrent = true;
    // Wallets that are still being loaded must not pass for missing ones.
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
