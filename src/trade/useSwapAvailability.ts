import { useSwapSwitches } from "@/swap/relay/orderQueries";
import type { SwapSwitches } from "@/swap/relay/terms";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

export type SwapAvailability = "available" | "maintenance" | "loading";

/** A relay that doesn't answer counts as one under maintenance. */
export function resolveSwapAvailability({
  isError,
  data,
}: {
  isError: boolean;
  data: SwapSwitches | undefined;
}): SwapAvailability {
  if (isError) return "maintenance";
  if (!data) return "loading";
  return data.global?.enabled === false ? "maintenance" : "available";
}

/** Whether the dollar token can be swapped now. `enabled`: the trade screen is in front. */
export function useSwapAvailability(enabled = true) {
  const switches = useSwapSwitches(useCurrentAccountNetworkMode(), { enabled });
  return { availability: resolveSwapAvailability(switches), refetch: switches.refetch };
}
