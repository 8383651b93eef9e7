import { useQuery } from "@tanstack/react-query";
import { chainInfoOf } from "../chains";
import { readTokenDecimals } from "../request/chainAccess";

/** Read from the token's contract. Undefined until loaded. */
export function useTokenDecimals(chainId: number, token: string | undefined): number | undefined {
  const { data } = useQuery({
    queryKey: ["connect-token-decimals", chainId, token],
    enabled: token !== undefined,
    staleTime: Infinity,
    queryFn: async () => {
      const chainInfo = chainInfoOf(chainId);
      if (!chainInfo) throw new Error("Unknown chain");
      return readTokenDecimals(chainInfo, token!);
    },
  });
  return data;
}
