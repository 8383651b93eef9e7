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

/** Another short address than the account's own means that money sent to it would go astray. */
const ADDRESS_MISMATCH_ERROR = new ApiError("INTERNAL_ERROR");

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
    data && data.payload?.short_address !== shortAddress ? ADDRESS_MISMATCH_ERROR : undefined,
  );
}

/** There is nothing to ask for again: nobody has registered that fingerprint. */
const isUnregistered = (error: unknown): boolean =>
  error instanceof ApiError && error.cause instanceof HttpError && error.cause.status === 404;
const refetchAfterOtherErrors = refetchAfterErrorUnless(isUnregistered);

type Fingerprints = { inputFingerprints: string[]; outputFingerprints: string[] };

/** The short addresses of a transaction's inputs, then of its outputs; missing ones are undefined. */
export function useGetAllAddresses(parties?: Fingerprints) {
  const { networkMode, baseURL } = useNameService();
  const fingerprints = parties ? [...parties.inputFingerprints, ...parties.outputFingerprints] : [];
  const distinct = [...new Set(fingerprints)];
  const queries = useQueries({
    queries: distinct.map((fingerprint) => ({
      // A network of the user's own may lie: what it calls somebody must not stand for him on another one.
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
