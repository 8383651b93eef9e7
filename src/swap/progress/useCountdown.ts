import { useState } from "react";
import { useNow } from "@/base/async/useNow";
import { serviceLead } from "@/base/http/serviceClock";
import { getSwapRelayUrl } from "@/otherassets/endpoints/addresses";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { swapOrderRemainingSeconds } from "../relay/expiry";
import type { SwapOrder } from "../relay/order";

const SECOND_MS = 1000;

type Snapshot = { swapId: string; seconds: number; at: number };

/**
 * The seconds that an order has left, from the relay's first word on this screen and the clock since: timers stand still
 * in the background. Nothing before that word.
 */
export function useCountdown(
  order: Pick<SwapOrder, "swap_id" | "remaining_seconds" | "expires_at"> | undefined,
  answeredAt: number | undefined,
  isRunning: boolean,
): number | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const now = useNow(isRunning ? Infinity : 0);
  const [snapshot, setSnapshot] = useState<Snapshot>();
  const { swap_id: swapId, remaining_seconds: left, expires_at: end } = order ?? {};
  const isTaken = snapshot !== undefined && snapshot.swapId === swapId;
  if (!isTaken && answeredAt && swapId && left !== undefined) {
    setSnapshot({ swapId, seconds: Math.max(0, Math.floor(left)), at: answeredAt });
  }
  if (!answeredAt) return undefined;
  if (!isTaken) {
    const lead = serviceLead(getSwapRelayUrl(networkMode));
    return swapOrderRemainingSeconds(left, end, now + lead);
  }
  const passed = Math.max(0, Math.floor((now - snapshot.at) / SECOND_MS));
  return Math.max(0, snapshot.seconds - passed);
}
