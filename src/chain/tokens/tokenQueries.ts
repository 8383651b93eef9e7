import { useQuery } from "@tanstack/react-query";
import { API_REFETCH_INTERVAL, PrivacyLevel } from "@/app/base/config/constants";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { QUERY_KEYS } from "@/app/base/query/queryKeys";
import { useApiState } from "@/app/base/query/useApiState";
import { ownerMark } from "../accounts/ownerMark";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "../accounts/useUserStore";
import { getNVTList } from "./tokenClient";

/** Whether the current account can hold tokens and the app offers them. */
export function useIsNVTEnabled(): boolean {
  const account = useCurrentAccount();
  const isOffered = useServerConfigStore((state) => state.serverConfig?.isNVTEnabled ?? false);
  const level = account && "privacyLevel" in account ? account.privacyLevel : undefined;
  return isOffered && level === PrivacyLevel.pseudonym;
}

/** The tokens that the current account holds. */
export function useNVTList(enabled = true) {
  const networkMode = useCurrentAccountNetworkMode();
  const { detectorRootKey = "" } = useCurrentAccount() ?? {};
  const isEnabled = useIsNVTEnabled();
  const privacyLevel = PrivacyLevel.pseudonym;
  const query = useQuery({
    queryKey: [QUERY_KEYS.NVT_LIST, { owner: ownerMark(detectorRootKey) }, networkMode],
    queryFn: () => getNVTList({ detectorRootKey, privacyLevel }, networkMode),
    enabled: enabled && isEnabled && detectorRootKey !== "",
    refetchInterval: API_REFETCH_INTERVAL,
  });
  return useApiState(query);
}
