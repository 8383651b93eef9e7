import { useQueries, useQuery } from "@tanstack/react-query";
import { API_LOCAL_CACHE_TIME } from "@/base/config/constants";
import { ApiError } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { getBaseURLRegisterAddressByNetworkMode } from "@/base/network/endpoints";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { refetchAfterErrorUnless } from "@/base/query/refetchIntervals";
import { useApiState, useConnectError } from "@/base/query/useApiState";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import { getAddressByFingerprint, registerKelvAddress } from "../node/nameService";

function useNameService() {
  const networkMode = useCurrentAccountNetworkMode();
  const customizedNetworks = useUserStore((state) => state.customizedNetworks);
  const baseURL = getBaseURLRegisterAddressByNetworkMode(networkMode, customizedNetworks);
  return { networkMode, baseURL };
}

/** The name service returned a short address that isn't the account's. Money sent there wouldn't reach the user. */
const ADDRESS_MISMATCH_ERROR = new ApiError("INTERNAL_ERROR");

/** Registers the full address, and reports an error if the service returns a different short address than expected. */
export function useRegisterAddress(kelv_address = "", shortAddress = "") {
  const { networkMode, baseURL } = useNameService();
  const query = useQuery({
    queryKey: [QUERY_KEYS.REGISTER_ADDRESS, kelv_address, networkMode],
    queryFn: () => registerKelvAddress({ kelv_address }, baseURL, networkMode),
    enabled: kelv_address !== "",
    retry: 3,
    // By default, a failed query is refetched every few seconds. This one isn't, because it registers the address
    // instead of only reading data.
    refetchInterval: false,
  });
  const { data } = query;
  return useApiState(
    query,
    data && data.payload?.short_address !== shortAddress ? ADDRESS_MISMATCH_ERROR : undefined,
  );
}

/** No one has registered the fingerprint, so there's no point in asking again. */
const isUnregistered = (error: unknown): boolean =>
  error instanceof ApiError && error.cause instanceof HttpError && error.cause.status === 404;
const refetchAfterOtherErrors = refetchAfterErrorUnless(isUnregistered);

type Fingerprints = { inputFingerprints: string[]; outputFingerprints: string[] };

/** The short addresses of a transaction's inputs, followed by those of its outputs. Unknown ones are undefined. */
export function useGetAllAddresses(parties?: Fingerprints) {
  const { networkMode, baseURL } = useNameService();
  const fingerprints = parties ? [...parties.inputFingerprints, ...parties.outputFingerprints] : [];
  const distinct = [...new Set(fingerprints)];
  const queries = useQueries({
    queries: distinct.map((fingerprint) => ({
      // Cached per network, since a network that the user added could return false addresses.
      queryKey: [QUERY_KEYS.GET_ADDRESS_BY_FINGERPRINT, fingerprint, networkMode],
      queryFn: () => getAddressByFingerprint(fingerprint, baseURL, networkMode),
      staleTime: API_LOCAL_CACHE_TIME,
      gcTime: API_LOCAL_CACHE_TIME,
      retry: (failures: number, error: unknown) => failures < 1 && !isUnregistered(error),
      refetchInterval: refetchAfterOtherErrors,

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
