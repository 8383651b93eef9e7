import { useQuery } from "@tanstack/react-query";
import { chainPlaceOf } from "../chains";
import { readTokenDecimals } from "../request/chainAccess";

/** As the token's own contract says; undefined until it is known. */
export function useTokenDecimals(chainId: number, token: string | undefined): number | undefined {
  const { data } = useQuery({
    queryKey: ["connect-token-decimals", chainId, token],
    enabled: token !== undefined,
    staleTime: Infinity,
    queryFn: async () => {
      const place = chainPlaceOf(chainId);
      if (!place) throw new Error("An unknown chain");
      return readTokenDecimals(place, token!);
    },
  });
  return data;
}
