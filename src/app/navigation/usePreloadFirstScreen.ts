import { useEffect, useState } from "react";
import { accountRoutes } from "@/chain/accounts/screens/routes";
import { currentAccount } from "@/user/accounts/useUserStore";
import { homeRoutes } from "./routes";
import { walletTab } from "./tabs";

/** Time for what is on its way to the screen just then. */
const PRELOAD_DELAY_MS = 300;

/**
 * Fetches the code of the screen that will come first, in the time that the splash still stands once all else is
 * ready: any earlier, it would hold up the start itself. True when that code has come, or can't be had.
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
