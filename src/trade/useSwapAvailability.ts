import { hasFailed } from "@/base/query/useApiState";
import { useSwapSwitches } from "@/swap/relay/orderQueries";
import type { SwapSwitches } from "@/swap/relay/terms";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

export type SwapAvailability = "available" | "maintenance" | "loading";

type Switches = { data?: SwapSwitches; isError: boolean; errorUpdateCount: number };

/**
 * If the relay has never responded, a failed request counts as maintenance. Once it has, its last response counts even
 * while it can't be reached, so that the form in use keeps what the user has typed.
 */
export function resolveSwapAvailability(switches: Switches): SwapAvailability {
  const { data } = switches;
  if (data) return data.global?.enabled === false ? "maintenance" : "available";
  return hasFailed(switches) ? "maintenance" : "loading";
}

/** Whether swaps are available now. Only checks while `enabled` is true. */
export function useSwapAvailability(enabled = true) {
  const switches = useSwapSwitches(useCurrentAccountNetworkMode(), { enabled });
  return { availability: resolveSwapAvailability(switches), refetch: switches.refetch };
}
