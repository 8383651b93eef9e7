import { useQuery } from "@tanstack/react-query";
import { API_REFETCH_INTERVAL, API_REFETCH_INTERVAL_FAST } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useApiState } from "@/base/query/useApiState";
import { accountHash } from "@/user/accounts/accountHash";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import {
  useCurrentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { getDAZUserStatus, type AccountParams } from "../node/dazAccount";
import {
  getAccountStatus,
  getUserStatus,
  type AccountStatusParams,
  type UserStatusParams,
} from "../node/legacyAccount";

/** Polls faster until the node has synced the account, since its balances keep changing. */
const statusRefetchInterval = ({ state }: { state: { data?: { isFullySynced?: boolean } } }) =>
  state.data?.isFullySynced ? API_REFETCH_INTERVAL : API_REFETCH_INTERVAL_FAST;

/**
 * Whether the result includes the synced block height. By default, it doesn't, since the height changes with every
 * block, which would rerender screens that don't show it.
 */
type StatusQueryOptions = { withHeight?: boolean };

const withoutHeight = <S extends { syncedBlockHeight?: number }>(status: S): S => ({
  ...status,
  syncedBlockHeight: undefined,
});

const dazStatusKey = (
  { detectorRootKey, privacyLevel }: AccountParams,
  networkMode: NetworkMode,
  accountName: string | null,
) =>
  [
    QUERY_KEYS.USER_STATUS,
    { owner: accountHash(detectorRootKey), privacyLevel },
    networkMode,
    accountName,
  ] as const;

/** Only fetches the current account's status. For any other account, the query stays disabled. */
export function useDAZUserStatus(
  params: AccountParams,
  enabled = true,
  { withHeight = false }: StatusQueryOptions = {},
) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const query = useQuery({
    queryKey: dazStatusKey(params, networkMode, account?.name ?? null),
    queryFn: () => getDAZUserStatus(params, networkMode),
    enabled: enabled && !!account && account.detectorRootKey === params.detectorRootKey,
    refetchInterval: statusRefetchInterval,
    select: withHeight ? undefined : withoutHeight,
  });
  return useApiState(query);
}

/** The status of a legacy account. */
export function useUserStatus(
  params: UserStatusParams,
  enabled = true,
  { withHeight = false }: StatusQueryOptions = {},
) {
  const networkMode = useCurrentAccountNetworkMode();
  const activeUser = useUserStore((state) => state.activeUser);
  const isLegacy = useIsLegacy();
  return useQuery({
    queryKey: [QUERY_KEYS.USER_STATUS, params, networkMode, activeUser],
    queryFn: () => getUserStatus(params, networkMode),
    enabled: enabled && isLegacy,
    refetchInterval: statusRefetchInterval,
    select: withHeight ? undefined : withoutHeight,
  });
}

/** When a legacy account was registered. */
export function useAccountStatus(params: AccountStatusParams, enabled: boolean) {
  const networkMode = useCurrentAccountNetworkMode();
  return useQuery({
    queryKey: [QUERY_KEYS.ACCOUNT_STATUS, params, networkMode],
    queryFn: () => getAccountStatus(params, networkMode),
    enabled,
    refetchInterval: API_REFETCH_INTERVAL,
  });
}
