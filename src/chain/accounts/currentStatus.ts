import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { ENV_CONFIG } from "@/base/config/env";
import { hasFailed } from "@/base/query/useApiState";
import { useAppID, useCurrentAccount } from "@/user/accounts/useUserStore";
import { useDAZUserStatus, useUserStatus } from "./accountQueries";

/** Balances are in sub-units. Legacy accounts have only two of them: `totalBalance` and `txMaxSpendable`. */
export type CurrentStatus = {
  isFullySynced?: boolean;
  totalBalance?: string;
  availableBalance?: string;
  pendingBalance?: string;
  txMaxSpendable?: string;
  /** Only set if requested with `withHeight`. */
  syncedBlockHeight?: number;
  totalTransactions?: number;
  /** Missing for legacy accounts. Use `useAccountStatus` for them. */
  registeredAt?: number | string;
};

/** The current account's status, whether it's a DAZ or a legacy account. All screens share one query. */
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
