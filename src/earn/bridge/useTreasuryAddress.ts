import { useQuery } from "@tanstack/react-query";
import { messageOf } from "@/base/errors/messageOf";
import { readTreasuryAddress } from "./treasury";

/** One pick serves all orders until the next look; that of another network never shows. */
export function useTreasuryAddress(networkMode: string) {
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ["BRIDGE_TREASURY", networkMode],
    queryFn: async () => ({ address: await readTreasuryAddress(networkMode) }),
    networkMode: "always",
    retry: false,
    // The button that needs it would rest at each try. Pressed, it asks again.
    refetchInterval: false,
    refetchOnWindowFocus: false,
  });
  return {
    treasuryAddress: data?.address,
    isLoading: isFetching,
    error: error ? messageOf(error) || "Failed to fetch bridge address" : undefined,
    refetch,
  };
}
