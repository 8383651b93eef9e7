import { useSyncExternalStore } from "react";
import { useUserStore } from "@/chain/accounts/useUserStore";

/** How the loading of the saved accounts stands. */
export const useUserStoreStatus = () =>
  useSyncExternalStore(useUserStore.persist.onStatus, useUserStore.persist.status);
