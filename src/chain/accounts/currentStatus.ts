import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { ENV_CONFIG } from "@/base/config/env";
import { hasFailed } from "@/base/query/useApiState";
import { useAppID, useCurrentAccount } from "@/user/accounts/useUserStore";
import { useDAZUserStatus, useUserStatus } from "./accountQueries";

/** Balances in sub-units. A legacy account has only the total and what one payment can spend. */
export type CurrentStatus = {
  isFullySynced?: boolean;
  totalBalance?: string;
  availableBalance?: string;
  pendingBalance?: string;
  txMaxSpendable?: string;
  /** Only for whoever asks for it. */
  syncedBlockHeight?: number;
  totalTransactions?: number;
  /** Of a legacy account the node tells it elsewhere. */
  registeredAt?: number | string;
};

/** The status of the account in use, of whichever kind it is. Every screen that asks shares one query. */
export function useCurrentStatus(enabled = true, options?: { withHeight: boolean }) {
  const account = useCurrentAccount();
  const { detectorRootKey = "", userID = "" } = account ?? {};
  const privacyLevel = getDAZAccountPrivacyLevel(account as object | undefined);
  const daz = useDAZUserStatus(
    { detectorRootKey, privacyLevel },
    enabled && !!detectorRootKey,
    options,
  );
  const { REQUEST_SIGNATURE: requestSignature } = ENV_CONFIG;
  const legacy = useUserStatus({ appID: useAppID(), userID, requestSignature }, enabled, options);
  const query = detectorRootKey ? daz : legacy;
  const data: CurrentStatus | undefined = query.data;
  return { data, isError: hasFailed(query), refetch: query.refetch };
}
