import { useQuery } from "@tanstack/react-query";
import { API_REFETCH_INTERVAL, ITEMS_PER_PAGE, PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { isConfigMissing, useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useApiState } from "@/base/query/useApiState";
import { accountHash } from "@/user/accounts/accountHash";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useHistoryPages } from "../accounts/historyQueries";
import { getDAZTransactionHistory } from "../node/dazHistory";
import { getNVTList, getNVTView } from "./tokenClient";

/** Only pseudonym accounts can hold tokens. */
export function useCanHoldNVT(): boolean {
  const account = useCurrentAccount();
  const level = account && "privacyLevel" in account ? account.privacyLevel : undefined;
  return level === PrivacyLevel.pseudonym;
}

/** Whether the current account can hold tokens and the app offers them. */
export function useIsNVTEnabled(): boolean {
  const isOffered = useServerConfigStore((state) => state.serverConfig?.isNVTEnabled ?? false);
  return useCanHoldNVT() && isOffered;
}

/**
 * True if the account can't hold tokens, if the app doesn't offer them, or if the remote configuration failed to load.
 * False while it's loading.
 */
export function useIsNVTOff(): boolean {
  const isEnabled = useIsNVTEnabled();
  const isDecided = useServerConfigStore(
    (state) => state.serverConfig !== null || isConfigMissing(state),
  );
  return isDecided && !isEnabled;
}

/**
 * True if the remote configuration failed to load, so it's unknown whether the app offers tokens. False if the account
 * can't hold any.
 */
export function useIsNVTConfigMissing(): boolean {
  const isMissing = useServerConfigStore(isConfigMissing);
  return useCanHoldNVT() && isMissing;
}

type Owner = { detectorRootKey: string; shortAddress?: string };

/**
 * The address is needed because a shielded account with the same recovery phrase has the same detector root key.
 * Without it, that account would show the other one's tokens.
 */
const ownerKeyOf = ({ detectorRootKey, shortAddress = "" }: Owner) => ({
  owner: accountHash(detectorRootKey),
  shortAddress,
});

/**
 * The account whose tokens are queried. `isEnabled` is false if it can't hold any, or if the app doesn't offer them.
 */
function useOwner() {
  const networkMode = useCurrentAccountNetworkMode();
  const { detectorRootKey = "", shortAddress } = useCurrentAccount() ?? {};
  const isEnabled = useIsNVTEnabled() && detectorRootKey !== "";
  const params = { detectorRootKey, privacyLevel: PrivacyLevel.pseudonym };
  const owner = { detectorRootKey, shortAddress };
  return { params, owner, networkMode, isEnabled };
}

/** The tokens that the current account holds. */
export function useNVTList(enabled = true) {
  const { params, owner, networkMode, isEnabled } = useOwner();
  const query = useQuery({
    queryKey: [QUERY_KEYS.NVT_LIST, ownerKeyOf(owner), networkMode],
    queryFn: () => getNVTList(params, networkMode),
    enabled: enabled && isEnabled,
    refetchInterval: API_REFETCH_INTERVAL,
  });
  return useApiState(query);
}

export const nvtDetailKey = (owner: Owner, identifier: string, networkMode: NetworkMode) =>
  [QUERY_KEYS.NVT_DETAIL, { ...ownerKeyOf(owner), identifier }, networkMode] as const;

/** One token, with the current account's balances of it. Null if the node doesn't know the token. */
export function useNVTDetail(identifier: string, enabled = true) {
  const { params, owner, networkMode, isEnabled } = useOwner();
  const query = useQuery({
    queryKey: nvtDetailKey(owner, identifier, networkMode),
    queryFn: async () => (await getNVTView({ ...params, identifier }, networkMode)) ?? null,
    enabled: enabled && isEnabled && identifier !== "",
    refetchInterval: API_REFETCH_INTERVAL,
  });
  return useApiState(query);
}

/** The current account's transactions with one token, page by page. */
export function useNVTTransactionHistory(nvtIdentifier: string, enabled = true) {
  const { params, owner, networkMode, isEnabled } = useOwner();
  const shown = { nvtIdentifier, limit: ITEMS_PER_PAGE };
  return useHistoryPages({
    queryKey: [QUERY_KEYS.NVT_TRANSACTION_HISTORY, { ...ownerKeyOf(owner), ...shown }, networkMode],
    read: (pivotBlockHeight) =>
      getDAZTransactionHistory({ ...params, ...shown, pivotBlockHeight }, networkMode),
    enabled: enabled && isEnabled && nvtIdentifier !== "",
  });
}

const CHANGED_BY_TRANSACTIONS = [
  QUERY_KEYS.NVT_LIST,
  QUERY_KEYS.NVT_DETAIL,
  QUERY_KEYS.NVT_TRANSACTION_HISTORY,
  // These two change because the network fee is paid in KELV.
  QUERY_KEYS.TRANSACTION_HISTORY,
  QUERY_KEYS.USER_STATUS,
];

/** Refetches everything that shows tokens. Call this after every transaction with tokens. */
export function refreshTokens(): void {
  for (const name of CHANGED_BY_TRANSACTIONS) {
    void queryClient.invalidateQueries({ queryKey: [name] });
  }
}
