import { hasFailed } from "@/base/query/useApiState";
import { useSwapSwitches } from "@/swap/relay/orderQueries";
import type { SwapSwitches } from "@/swap/relay/terms";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

export type SwapAvailability = "available" | "maintenance" | "loading";

type Switches = { data?: SwapSwitches; isError: boolean; errorUpdateCount: number };

/**
 * A relay that has never answered counts as one under maintenance until it does. What it has said holds while it can't
 * be reached: the form in use keeps what is typed.
 */
export function resolveSwapAvailability(switches: Switches): SwapAvailability {
  const { data } = switches;
  if (data) return data.global?.enabled === false ? "maintenance" : "available";
  return hasFailed(switches) ? "maintenance" : "loading";
}

/** Whether the dollar token can be swapped now. `enabled`: the trade screen is in front. */
export function useSwapAvailability(enabled = true) {
  const switches = useSwapSwitches(useCurrentAccountNetworkMode(), { enabled });
  return { availability: resolveSwapAvailability(switches), refetch: switches.refetch };
}
