import { useState } from "react";
import { useNow } from "@/base/async/useNow";
import { serviceClockOffset } from "@/base/http/serviceClock";
import { getSwapRelayUrl } from "@/otherassets/endpoints/addresses";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { swapOrderRemainingSeconds } from "../relay/expiry";
import type { SwapOrder } from "../relay/order";

const SECOND_MS = 1000;

/** What the relay has said of an order on this screen; `seconds` are missing where it tells the end alone. */
type FirstWord = { swapId: string; seconds: number | undefined; at: number };

/**
 * The seconds that an order has left, from the relay's first word on this screen and the clock since: timers stand still
 * in the background. Nothing before that word; a later poll that fails takes nothing back.
 */
export function useCountdown(
  order: Pick<SwapOrder, "swap_id" | "remaining_seconds" | "expires_at"> | undefined,
  /** By the device's clock; nothing while the last poll has failed. */
  answeredAt: number | undefined,
  isRunning: boolean,
): number | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const now = useNow(isRunning ? Infinity : 0);
  const [word, setWord] = useState<FirstWord>();
  const { swap_id: swapId, remaining_seconds: left, expires_at: end } = order ?? {};
  const heard = word !== undefined && word.swapId === swapId ? word : undefined;
  const isNews = !heard || (heard.seconds === undefined && left !== undefined);
  if (answeredAt && swapId && isNews) {
    const seconds = left === undefined ? undefined : Math.max(0, Math.floor(left));
    setWord({ swapId, seconds, at: answeredAt });
  }
  if (!heard) return undefined;
  if (heard.seconds === undefined) {
    const lead = serviceClockOffset(getSwapRelayUrl(networkMode));
    return swapOrderRemainingSeconds(undefined, end, now + lead);
  }
  const passed = Math.max(0, Math.floor((now - heard.at) / SECOND_MS));
  return Math.max(0, heard.seconds - passed);
}
