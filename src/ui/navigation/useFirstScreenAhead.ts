import { useEffect } from "react";
import { currentAccount, useUserStore } from "@/chain/accounts/useUserStore";
import { accountRoutes } from "@/chain/accounts/screens/routes";
import { homeRoutes } from "./routes";
import { walletTab } from "./tabs";

/** Fetches the code of the screen that will come first while the splash still stands. */
export const useFirstScreenAhead = (): void =>
  useEffect(() => {
    void useUserStore.persist.whenLoaded().then(() => {
      const first = currentAccount()
        ? [homeRoutes.home.component, walletTab]
        : [accountRoutes.setUpAccount.component];
      for (const part of first) part.preload();
    });
  }, []);
