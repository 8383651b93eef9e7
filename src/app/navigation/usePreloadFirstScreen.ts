import { useEffect, useState } from "react";
import { accountRoutes } from "@/chain/accounts/screens/routes";
import { currentAccount } from "@/user/accounts/useUserStore";
import { homeRoutes } from "./routes";
import { walletTab } from "./tabs";

/** Lets updates that are already in progress render first. */
const PRELOAD_DELAY_MS = 300;

/**
 * Loads the code of the first screen while the splash still shows, once everything else is ready. Any earlier, it would
 * slow down startup. Returns true once the code has loaded or failed to load.
 */
export function usePreloadFirstScreen(isReady: boolean): boolean {
  const [isSettled, setIsSettled] = useState(false);
  useEffect(() => {
    if (!isReady) return undefined;
    const timer = setTimeout(() => {
      const first = currentAccount()
        ? [homeRoutes.home.component, walletTab]
        : [accountRoutes.setUpAccount.component];
      void Promise.all(first.map((screen) => screen.tryToFetch())).then(() => setIsSettled(true));
    }, PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  return isSettled;
}
