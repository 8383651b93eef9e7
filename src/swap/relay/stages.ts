// The three stages of an order that the user sees, and how long each took. If a response lacks a time, the duration
// saved on this device is used.
import { isSwapGaslessFailedBeforeBroadcast, isSwapStageSettled, type SwapOrder } from "./order";

/**
 * The position of a key is the stage number used everywhere else: in the wait sets, in STARTS and
 * ENDS, and as the key of saved durations. Reordering the keys would therefore misread durations
 * that are already saved.
 */
export const SWAP_STAGE_KEYS = ["sent", "confirmed", "received"] as const;
type SwapStageKey = (typeof SWAP_STAGE_KEYS)[number];
export const SWAP_UI_STAGE_COUNT = SWAP_STAGE_KEYS.length;

/** For each stage, the statuses of orders that are in it, or that ended in it without a payout. */
export const SWAP_STAGE_WAIT_SETS: readonly (readonly string[])[] = [
  ["pending", "expired", "cancelled"],
  ["mempool_seen", "deposit_detected"],
  ["confirming", "sending", "send_failed", "refund_pending", "refunded"],
];

/**
 * Listed by preference, not by time. The list both ends stage 0 and starts stage 1, so the two
 * stages meet at the same moment.
 */
const DEPOSIT_SEEN = ["mempool_seen", "deposit_detected"];
/**
 * Indexed by stage. The list that starts stage 1 or 2 must equal the one in ENDS for the stage
 * before, or time would be lost or counted twice.
 */
const STARTS = [["pending"], DEPOSIT_SEEN, ["confirming"]];
const ENDS = [DEPOSIT_SEEN, ["confirming"], ["completed"]];

/** 3 if all stages are done, and for unknown statuses. */
export function activeSwapStageIndex(status: string | undefined): number {
  const stage = SWAP_STAGE_WAIT_SETS.findIndex((statuses) => statuses.includes(status ?? ""));
  // "sending" gives 2. "completed" is in no set, so it gives 3, one past the last key.
  return stage < 0 ? SWAP_UI_STAGE_COUNT : stage;
}

/** By stage, in ms. */
export type SwapStageTimes = Record<number, number | undefined>;

type StatusTimes = SwapOrder["status_at"];

export const parseSwapTs = (text: string | undefined): number => Date.parse(text ?? "");

/**
 * Turns NaN into undefined, because the `??` fallbacks below would let NaN through.
 */
const timeOf = (text: string | undefined): number | undefined => {
  const time = parseSwapTs(text);
  return Number.isFinite(time) ? time : undefined;
};

/**
 * The order of `statuses` decides, not the earliest time: with mempool_seen at 2000 and
 * deposit_detected at 1000, DEPOSIT_SEEN gives 2000. NaN if none has a readable time.
 */
export const firstStatusAtTs = (statusAt: StatusTimes, statuses: readonly string[]): number =>
  statuses.map((status) => timeOf(statusAt?.[status])).find((time) => time !== undefined) ?? NaN;

const firstTime = (statusAt: StatusTimes, statuses: readonly string[]) => {
  const time = firstStatusAtTs(statusAt, statuses);
  return Number.isFinite(time) ? time : undefined;
};

export const resolveSwapStageEndTs = (statusAt: StatusTimes): SwapStageTimes =>
  Object.fromEntries(ENDS.map((statuses, stage) => [stage, firstTime(statusAt, statuses)]));

const plus = (a: number | undefined, b: number | undefined) =>
  a === undefined || b === undefined ? undefined : a + b;

/**
 * A start without a time of its own is the previous start plus the saved duration. Created at
 * 1000, with saved durations of 5000 and 2000 and no status times, the stages start at 1000, 6000
 * and 8000.
 */
export function resolveSwapStageStartTs(
  { created_at, status_at }: Pick<SwapOrder, "created_at" | "status_at">,
  persisted: SwapStageTimes = {},
): SwapStageTimes {
  const first = timeOf(created_at) ?? firstTime(status_at, STARTS[0]!);
  const second = firstTime(status_at, STARTS[1]!) ?? plus(first, persisted[0]);
  const third = firstTime(status_at, STARTS[2]!) ?? plus(second, persisted[1]);
  return { 0: first, 1: second, 2: third };
}

type Times = {
  status: string;
  createdAt?: string;
  updatedAt?: string;
  statusAt: StatusTimes;
  persisted?: SwapStageTimes;
};

function startsAndEnds({ status, createdAt, updatedAt, statusAt, persisted }: Times) {
  const starts = resolveSwapStageStartTs({ created_at: createdAt, status_at: statusAt }, persisted);
  const ends = resolveSwapStageEndTs(statusAt);
  // Only for a completed order can the last update stand in for the time of the payout. A time
  // recorded for "completed" takes precedence.
  if (status === "completed") ends[2] ??= timeOf(updatedAt);
  return { starts, ends };
}

const minus = (a: number | undefined, b: number | undefined) =>
  a === undefined || b === undefined ? undefined : a - b;

/** `isFrozen`: the order has ended, so its last stage stops counting. */
export function resolveSwapStageDurations({
  now,
  isFrozen,
  ...times
}: Times & { now: number; isFrozen: boolean }): SwapStageTimes {
  const { status, updatedAt, persisted = {} } = times;
  const { starts, ends } = startsAndEnds(times);
  const current = activeSwapStageIndex(status);
  // Also falls back to `now` if the order is frozen but its update time can't be read.
  const until = (isFrozen && timeOf(updatedAt)) || now;
  const durationOf = (stage: number): number | undefined => {
    const start = status === "pending" && stage > 0 ? undefined : starts[stage];
    if (start === undefined || stage > current) return undefined;
    // Only the current stage runs to `until`. Earlier ones use the recorded end, then the saved
    // duration. For a completed order `current` is 3, so no stage keeps counting.
    return stage === current ? until - start : (minus(ends[stage], start) ?? persisted[stage]);
  };
  return Object.fromEntries(SWAP_STAGE_KEYS.map((_, stage) => [stage, durationOf(stage)]));
}

/** The durations to save for an order. Undefined if none has changed. */
export function nextPersistedSwapStageDurations(times: Times): SwapStageTimes | undefined {
  const { status, persisted = {} } = times;
  const { starts, ends } = startsAndEnds(times);
  // A copy, so that the caller's object stays as it was and can be compared with the result below.
  const next = { ...persisted };
  // Stops before the current stage, whose duration still grows. An order in "confirming" saves
  // stages 0 and 1 only.
  for (let stage = 0; stage < activeSwapStageIndex(status); stage += 1) {
    next[stage] = minus(ends[stage], starts[stage]) ?? next[stage];
  }
  // Object.keys gives strings, so `+stage` turns them back into stage numbers. A stage that is
  // unknown both before and after doesn't count as a change.
  const hasChanged = Object.keys(next).some((stage) => next[+stage] !== persisted[+stage]);
  return hasChanged ? next : undefined;
}

/** The current stage, and the symbol of the token in its label. */
export function getSwapStageInfo(
  order: SwapOrder | undefined,
  nvtSymbol = "NVT",
): { key: SwapStageKey; labelToken: string } | undefined {
  if (!order || isSwapStageSettled(order.status) || isSwapGaslessFailedBeforeBroadcast(order)) {
    return undefined;
  }
  const key = SWAP_STAGE_KEYS[activeSwapStageIndex(order.status)];
  if (!key) return undefined;
  const stablecoin = order.token.toUpperCase();
  // A sell sends the user token and receives the stablecoin, and a buy does the reverse. So the
  // user token is named in the first two stages of a sell and in the last stage of a buy.
  const isNvt = (order.direction === "sell_nvt") !== (key === "received");
  return { key, labelToken: isNvt ? nvtSymbol : stablecoin };
}
