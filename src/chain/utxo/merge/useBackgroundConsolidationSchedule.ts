import { useEffect, useEffectEvent } from "react";
import { createSerialQueue } from "@/base/async/serialQueue";
import { messageOf } from "@/base/errors/messageOf";
import { queryClient } from "@/base/query/queryClient";
import { appState } from "@/platform/appState";
import type { AppStateName } from "@/platform/appState/types";
import { accountNetworkMode } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { useToviConsolidationActivityStore } from "../../payment/outputs/useToviConsolidationActivityStore";
import type { NvtItem } from "../../tokens/tokenClient";
import { nvtDetailKey } from "../../tokens/tokenQueries";
import { cancelBackgroundConsolidation, scheduleBackgroundConsolidation } from "./backgroundMerge";
import {
  dismissBackgroundConsolidationNotice,
  showBackgroundConsolidationNotice,
} from "./backgroundNotice";
import { toviMergeUnfinished } from "./mergeNeed";

/** Based on the latest token data that the app has loaded. */
function isMergeUnfinished(identifiers: readonly string[]): boolean {
  const account = currentAccount();
  if (!account?.detectorRootKey) return false;
  const { detectorRootKey, shortAddress } = account;
  const networkMode = accountNetworkMode(account);
  const { lastStage } = useToviConsolidationActivityStore.getState();
  return identifiers.some((identifier) => {
    const key = nvtDetailKey({ detectorRootKey, shortAddress }, identifier, networkMode);
    const item = queryClient.getQueryData<NvtItem | null>(key);
    const isRecent =
      lastStage?.identifier === identifier &&
      lastStage.accountAddress === shortAddress &&
      lastStage.networkMode === networkMode;
    return !!item && toviMergeUnfinished(item, isRecent);
  });
}

/** A failure here must not disturb the app. At worst, merging waits until the app is opened again. */
const warnOnFailure = (what: string, step: Promise<unknown>): Promise<unknown> =>
  step.catch((error: unknown) => {
    console.warn(`[Background consolidation] ${what} failed`, { message: messageOf(error) });
  });

/**
 * Changes of the app's state are handled one after another. Otherwise, a user who comes right back could find a notice
 * that was still being posted.
 */
const inTurn = createSerialQueue();

/** Moves merging to the background when the user leaves the app, and back when they return. */
export function useBackgroundConsolidationSchedule(identifiers: readonly string[]): void {
  const onAppState = useEffectEvent(async (state: AppStateName) => {
    if (state === "active") {
      await warnOnFailure("cancel", cancelBackgroundConsolidation());
      await warnOnFailure("notice dismiss", dismissBackgroundConsolidationNotice());
    }
    if (state !== "background" || identifiers.length === 0) return;
    const isUnfinished = isMergeUnfinished(identifiers);
    const isScheduled = await warnOnFailure("schedule", scheduleBackgroundConsolidation());
    if (isScheduled && isUnfinished)
      await warnOnFailure("notice", showBackgroundConsolidationNotice());
  });
  useEffect(() => {
    const handleInTurn = (state: AppStateName) => void inTurn(() => onAppState(state));
    if (appState.current() === "active") handleInTurn("active");
    return appState.onChange(handleInTurn);
  }, []);
}
