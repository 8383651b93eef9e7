import { getDAZAccountPrivacyLevel } from "@/app/base/addresses/addresses";
import { ENV_CONFIG } from "@/app/base/config/env";
import { useDAZUserStatus, useUserStatus } from "./accountQueries";
import { useAppID, useCurrentAccount } from "./useUserStore";

/** Balances in sub-units. A legacy account has only the total and what one payment can spend. */
export type CurrentStatus = {
  isFullySynced?: boolean;
  totalBalance?: string;
  availableBalance?: string;
  pendingBalance?: string;
  txMaxSpendable?: string;
  syncedBlockHeight?: number;
  totalTransactions?: number;
  /** Of a legacy account the node tells it elsewhere. */
  registeredAt?: number | string;
};

/** The status of the account in use, of whichever kind it is. Every screen that asks shares one query. */
export function useCurrentStatus(enabled = true) {
  const account = useCurrentAccount();
  const { detectorRootKey = "", userID = "" } = account ?? {};
  const privacyLevel = getDAZAccountPrivacyLevel(account as object | undefined);
  const daz = useDAZUserStatus({ detectorRootKey, privacyLevel }, enabled && !!detectorRootKey);
  const { REQUEST_SIGNATURE: requestSignature } = ENV_CONFIG;
  const legacy = useUserStatus({ appID: useAppID(), userID, requestSignature }, enabled);
  const { data, isError, errorUpdateCount, refetch } = detectorRootKey ? daz : legacy;
  const status: CurrentStatus | undefined = data;
  // While a first answer is asked for again, every few seconds, the cache no longer calls it failed.
  const hasNeverCome = data === undefined && errorUpdateCount > 0;
  return { data: status, isError: isError || hasNeverCome, refetch };
}
