import { useState } from "react";
import { useNow } from "@/base/async/useNow";
import { serviceClockOffset } from "@/base/http/serviceClock";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { swapOrderRemainingSeconds } from "../relay/expiry";
import type { SwapOrder } from "../relay/order";

const SECOND_MS = 1000;

/** The relay's first response about an order on this screen. `seconds` is undefined if it only has the expiry time. */
type FirstResponse = { swapId: string; seconds: number | undefined; at: number };

/**
 * The seconds that an order has left. They're calculated from the clock and the relay's first response on this screen,
 * since timers stop in the background. Undefined until that response. Later polls that fail don't matter.
 */
export function useSecondsLeft(
  order: Pick<SwapOrder, "swap_id" | "remaining_seconds" | "expires_at"> | undefined,
  /** By the device's clock. Undefined if the last poll failed. */
  answeredAt: number | undefined,
  isRunning: boolean,
): number | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const now = useNow(isRunning ? Infinity : 0);
  const [firstResponse, setFirstResponse] = useState<FirstResponse>();
  const { swap_id: swapId, remaining_seconds: left, expires_at: end } = order ?? {};
  const response =
    firstResponse !== undefined && firstResponse.swapId === swapId ? firstResponse : undefined;
  const isNew = !response || (response.seconds === undefined && left !== undefined);
  if (answeredAt && swapId && isNew) {
    const seconds = left === undefined ? undefined : Math.max(0, Math.floor(left));
    setFirstResponse({ swapId, seconds, at: answeredAt });
  }
  if (!response) return undefined;
  if (response.seconds === undefined) {
    const clockOffset = serviceClockOffset(getSwapRelayUrl(networkMode));
    return swapOrderRemainingSeconds(undefined, end, now + clockOffset);
  }
  const passed = Math.max(0, Math.floor((now - response.at) / SECOND_MS));
  return Math.max(0, response.seconds - passed);
}
