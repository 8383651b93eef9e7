// What the relay's response about a swap's reward means: whether to tell the user, and when to poll again.
import type { AirdropResult } from "./airdropClient";

export type AirdropSuccess = {
  notificationId: string;
  direction: string | undefined;
  rewardAmount: string;
  rewardAsset: string;
};

/** What to tell the user about a reward. Undefined until the reward has arrived. */
export function displayableAirdropSuccess(
  result: AirdropResult | undefined,
): AirdropSuccess | undefined {
  if (result?.status !== "success" || !result.terminal) return undefined;
  const {
    notification_id: notificationId,
    reward_tx_hash: txHash,
    reward_amount: rewardAmount,
    reward_asset: rewardAsset,
    direction,
  } = result.airdrop ?? {};
  return notificationId && txHash && rewardAmount && rewardAsset
    ? { notificationId, direction, rewardAmount, rewardAsset }
    : undefined;
}

/** 400 and 404 mean that there's no reward for this swap. 409 means that the relay hasn't decided yet. */
const hasNoReward = (errorStatus: number | undefined) => errorStatus === 404 || errorStatus === 400;

/** Whether to keep tracking a swap, because its reward may still arrive or the user hasn't been told about it yet. */
export function resolveAirdropResultDecision(
  result: AirdropResult | undefined,
  errorStatus: number | undefined,
  shownNotificationIds: readonly string[],
): "keep" | "remove" {
  if (hasNoReward(errorStatus)) return "remove";
  if (!result) return "keep";
  const { status, terminal } = result;
  if (status === "ineligible" || status === "failed") return "remove";
  if (status !== "success" || !terminal) return "keep";
  const success = displayableAirdropSuccess(result);
  return success && !shownNotificationIds.includes(success.notificationId) ? "keep" : "remove";
}

export const AIRDROP_MIN_POLL_MS = 3000;
export const AIRDROP_MAX_POLL_MS = 60_000;

/** `result`: the last response, even if a later request failed. */
export function airdropPollIntervalMs(
  result: AirdropResult | undefined,
  errorStatus: number | undefined,
  hasError: boolean,
): number | "stop" {
  if (result?.terminal) return "stop";
  if (result) {
    const { poll_after_seconds: seconds = AIRDROP_MAX_POLL_MS / 1000 } = result;
    return Math.min(Math.max(seconds * 1000, AIRDROP_MIN_POLL_MS), AIRDROP_MAX_POLL_MS);
  }
  if (errorStatus === 409) return AIRDROP_MIN_POLL_MS;
  return hasError && !hasNoReward(errorStatus) ? AIRDROP_MAX_POLL_MS : "stop";
}
