import { useQueries, useQuery } from "@tanstack/react-query";
import { API_LOCAL_CACHE_TIME } from "@/base/config/constants";
import { ApiFailure } from "@/base/failures/apiFailure";
import { HttpFailure } from "@/base/http/httpFailure";
import { getBaseURLRegisterAddressByNetworkMode } from "@/base/network/endpoints";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { untilAnsweredUnless } from "@/base/query/untilAnswered";
import { useApiState, useConnectError } from "@/base/query/useApiState";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import { getAddressByFingerprint, registerKelvAddress } from "../node/nameService";

function useNameService() {
  const networkMode = useCurrentAccountNetworkMode();
  const customizedNetworks = useUserStore((state) => state.customizedNetworks);
  const baseURL = getBaseURLRegisterAddressByNetworkMode(networkMode, customizedNetworks);
  return { networkMode, baseURL };
}

/** Another short address than the account's own means that money sent to it would go astray. */
const MISMATCH = new ApiFailure("INTERNAL_ERROR");

/** Registers the full address and holds the service's short address against the expected one. */
export function useRegisterAddress(kelv_address = "", shortAddress = "") {
  const { networkMode, baseURL } = useNameService();
  const query = useQuery({
    queryKey: [QUERY_KEYS.REGISTER_ADDRESS, kelv_address, networkMode],
    queryFn: () => registerKelvAddress({ kelv_address }, baseURL, networkMode),
    enabled: kelv_address !== "",
    retry: 3,
    // It registers, where others only read.
    refetchInterval: false,
  });
  const { data } = query;
  return useApiState(
    query,
    data && data.payload?.short_address !== shortAddress ? MISMATCH : undefined,
  );
}

/** There is nothing to ask for again: nobody has registered that fingerprint. */
const isUnregistered = (failure: unknown): boolean =>
  failure instanceof ApiFailure &&
  failure.cause instanceof HttpFailure &&
  failure.cause.status === 404;
const untilRegisteredOrNot = untilAnsweredUnless(isUnregistered);

type Fingerprints = { inputFingerprints: string[]; outputFingerprints: string[] };

/** The short addresses of a transaction's inputs, then of its outputs; missing ones are undefined. */
export function useGetAllAddresses(of?: Fingerprints) {
  const { networkMode, baseURL } = useNameService();
  const fingerprints = of ? [...of.inputFingerprints, ...of.outputFingerprints] : [];
  const distinct = [...new Set(fingerprints)];
  const queries = useQueries({
    queries: distinct.map((fingerprint) => ({
      // A network of the user's own may lie: what it calls somebody must not stand for him on another one.
      queryKey: [QUERY_KEYS.GET_ADDRESS_BY_FINGERPRINT, fingerprint, networkMode],
      queryFn: () => getAddressByFingerprint(fingerprint, baseURL, networkMode),
      staleTime: API_LOCAL_CACHE_TIME,
      gcTime: API_LOCAL_CACHE_TIME,
      retry: (failures: number, failure: unknown) => failures < 1 && !isUnregistered(failure),
      refetchInterval: untilRegisteredOrNot,

      enabled: fingerprint !== "",
    })),
  });
  return {
    addresses: fingerprints.map(
      (fingerprint) => queries[distinct.indexOf(fingerprint)]?.data?.payload?.short_address,
    ),
    isLoading: queries.some((query) => query.isLoading),
    isError: queries.some((query) => query.isError),
    ...useConnectError(),
  };
}
