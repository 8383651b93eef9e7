// The bonus for buying KELV, paid in VEXA, the layer-2 chain's coin.
import { useQuery } from "@tanstack/react-query";
import { bn, pow10 } from "@/base/amounts/decimal";
import { useNow } from "@/base/async/useNow";
import { toDate } from "@/base/dates/txDateTime";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { withApiState } from "@/base/query/useApiState";
import { getAirdropInfo, type AirdropInfo } from "./buyClient";

const POLL_INTERVAL_MS = 60_000;
const UNITS_PER_COIN = pow10(18);

type AirdropBonus = {
  isActive: boolean;
  /** Both in VEXA. */
  bonusAmount: string;
  remaining: string;
  /** VEXA per KELV bought. */
  ratio: string;
};

const NO_BONUS: AirdropBonus = { isActive: false, bonusAmount: "0", ratio: "0", remaining: "0" };

/** `receiveAmount` is how much KELV is being bought. */
export function airdropBonus(
  info: AirdropInfo | undefined,
  receiveAmount: string,
  now = Date.now(),
): AirdropBonus {
  if (!info?.enabled) return NO_BONUS;
  const { startTime, endTime, totalLimit, totalAirdropped, ratio = "0" } = info;
  const isOpen = now >= Number(toDate(startTime) ?? now) && now <= Number(toDate(endTime) ?? now);
  const remaining = bn(totalLimit).minus(bn(totalAirdropped));
  if (!isOpen || !remaining.gt(0)) return NO_BONUS;
  const bonus = bn(receiveAmount).times(bn(ratio)).times(UNITS_PER_COIN);
  return {
    isActive: true,
    bonusAmount: bn((bonus.gt(remaining) ? remaining : bonus).div(UNITS_PER_COIN)).toFixed(),
    ratio,
    remaining: remaining.div(UNITS_PER_COIN).toFixed(),
  };
}

export const useGetAirdropInfo = (enabled = true) =>
  withApiState(
    useQuery({
      queryKey: [QUERY_KEYS.AIRDROP_INFO],
      queryFn: () => getAirdropInfo(),
      enabled,
      refetchInterval: POLL_INTERVAL_MS,
      retry: 1,
    }),
  );

/** If `enabled` is false, nothing is fetched, but an earlier response is still used. */
export function useAirdropBonus(receiveAmount: string, enabled = true) {
  const { data: airdropInfo, isLoading } = useGetAirdropInfo(enabled);
  // Makes the component rerender, so that the bonus ends on time. The returned time isn't used, since it may be a
  // minute older than the service's response.
  useNow(Number(toDate(airdropInfo?.endTime) ?? 0), POLL_INTERVAL_MS);
  return { ...airdropBonus(airdropInfo, receiveAmount), isLoading, airdropInfo };
}
