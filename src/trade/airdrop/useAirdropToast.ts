import { useIsFocused } from "@react-navigation/native";
import { useQueries, type Query } from "@tanstack/react-query";
import { useEffect } from "react";
import { HttpFailure } from "@/base/http/httpFailure";
import { useAirdropPendingSwapIds, useAirdropStore } from "@/otherassets/store/useAirdropStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getAirdropResult, type AirdropResult } from "./airdropClient";
import { airdropResultQueryKey } from "./airdropQueries";
import {
  airdropPollIntervalMs,
  displayableAirdropSuccess,
  resolveAirdropResultDecision,
  type AirdropSuccess,
} from "./airdropResult";

const MOST_TRACKED = 5;
const FRESH_MS = 3000;
const MOST_RETRIES = 2;

export type AirdropToast = AirdropSuccess & { swapId: string };

const statusOf = (error: unknown): number | undefined =>
  error instanceof HttpFailure ? error.status : undefined;

const pollOf = ({ state }: Query<AirdropResult>): number | false => {
  const { data, error, status } = state;
  const pause = airdropPollIntervalMs(data, statusOf(error), status === "error");
  return pause !== "stop" && pause;
};

/** The newest reward that the user has not been told of. It waits for him, also over a restart. */
export function useAirdropToast(): { toast: AirdropToast | undefined; dismiss: () => void } {
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const isFocused = useIsFocused();
  const shownIds = useAirdropStore((state) => state.shownNotificationIds);
  const tracked = useAirdropPendingSwapIds(accountName, networkMode).slice(-MOST_TRACKED);
  const results = useQueries({
    queries: tracked.map((swapId) => ({
      queryKey: airdropResultQueryKey(networkMode, swapId),
      queryFn: () => getAirdropResult(networkMode, swapId),
      enabled: isFocused,
      staleTime: FRESH_MS,
      retry: (failures: number, error: unknown) =>
        failures < MOST_RETRIES && (statusOf(error) ?? 0) >= 500,
      refetchInterval: pollOf,
    })),
  });

  const over = tracked.filter((_, at) => {
    const { data, error } = results[at]!;
    return resolveAirdropResultDecision(data, statusOf(error), shownIds) === "remove";
  });
  const overIds = over.join();
  useEffect(() => {
    const { removePendingSwapId } = useAirdropStore.getState();
    if (!accountName || !overIds) return;
    for (const swapId of overIds.split(",")) removePendingSwapId(accountName, networkMode, swapId);
  }, [accountName, networkMode, overIds]);

  const toast = tracked
    .flatMap((swapId, at): AirdropToast[] => {
      const success = displayableAirdropSuccess(results[at]!.data);
      return success && !shownIds.includes(success.notificationId) ? [{ ...success, swapId }] : [];
    })
    .at(-1);
  return {
    toast,
    dismiss: () => {
      if (!toast || !accountName) return;
      const { markNotificationShown, removePendingSwapId } = useAirdropStore.getState();
      markNotificationShown(toast.notificationId);
      removePendingSwapId(accountName, networkMode, toast.swapId);
    },
  };
}
