/*
 * Polls the relay for the rewards of the current account's latest pending swaps and offers one of
 * them as a toast. The store holds the pending swap IDs and the notifications already shown, and
 * the query cache holds the relay's responses. On each render, the responses decide which swaps
 * are finished, and an effect then takes those out of the store. Dismissing the toast does the
 * same for its swap.
 */
import { useIsFocused } from "@react-navigation/native";
import { useQueries, type Query } from "@tanstack/react-query";
import { useEffect } from "react";
import { HttpError } from "@/base/http/httpError";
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

const MAX_TRACKED = 5;
const STALE_TIME_MS = 3000;
const MAX_RETRIES = 2;

export type AirdropToast = AirdropSuccess & { swapId: string };

const statusOf = (error: unknown): number | undefined =>
  error instanceof HttpError ? error.status : undefined;

/**
 * A failed refetch keeps the earlier data, so both the data and the error are passed on. "stop"
 * becomes false, the value that turns polling off.
 */
const pollIntervalOf = ({ state }: Query<AirdropResult>): number | false => {
  const { data, error, status } = state;
  const interval = airdropPollIntervalMs(data, statusOf(error), status === "error");
  return interval !== "stop" && interval;
};

/** The newest reward that the user hasn't dismissed yet. It's still shown after a restart. */
export function useAirdropToast(): { toast: AirdropToast | undefined; dismiss: () => void } {
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const isFocused = useIsFocused();
  const shownIds = useAirdropStore((state) => state.shownNotificationIds);
  // Takes the last five IDs, which limits the number of parallel requests.
  const tracked = useAirdropPendingSwapIds(accountName, networkMode).slice(-MAX_TRACKED);
  const results = useQueries({
    queries: tracked.map((swapId) => ({
      queryKey: airdropResultQueryKey(networkMode, swapId),
      queryFn: () => getAirdropResult(networkMode, swapId),
      enabled: isFocused,
      staleTime: STALE_TIME_MS,
      // Allows two retries after the first failure, and only for server errors. A 409 isn't
      // retried here, because the poll interval already asks again. An error without a status
      // counts as 0 and is left to the polling too.
      retry: (failures: number, error: unknown) =>
        failures < MAX_RETRIES && (statusOf(error) ?? 0) >= 500,
      refetchInterval: pollIntervalOf,
    })),
  });

  // The results come in the order of the queries, so an index refers to the same swap in both
  // arrays.
  const finished = tracked.filter((_, index) => {
    const { data, error } = results[index]!;
    return resolveAirdropResultDecision(data, statusOf(error), shownIds) === "remove";
  });
  // The filtered array is new on each render. As text, it lets the effect run only when the IDs
  // change.
  const finishedIds = finished.join();
  useEffect(() => {
    const { removePendingSwapId } = useAirdropStore.getState();
    if (!accountName || !finishedIds) return;
    for (const swapId of finishedIds.split(","))
      removePendingSwapId(accountName, networkMode, swapId);
  }, [accountName, networkMode, finishedIds]);

  const toast = tracked
    .flatMap((swapId, index): AirdropToast[] => {
      const success = displayableAirdropSuccess(results[index]!.data);
      // A reward whose notification was already shown is skipped, so an earlier one can't hide a
      // later one.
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
