// An order's status in a word or two, and its colors.
import { AppColors } from "@/base/theme/palette";
import type { KeyedText } from "@/i18n/keys";
import { isSwapGaslessFailedBeforeBroadcast, type SwapOrder } from "../relay/order";
import { getSwapStageInfo } from "../relay/stages";

/**
 * Thanks to "as const", a match from this list has one of these literal types, while the order's
 * own status may be any string.
 */
const OWN_TEXT_STATUSES = [
  "completed",
  "expired",
  "refund_pending",
  "refunded",
  "cancelled",
] as const;

/**
 * Tries the statuses with their own text first, then pending, then the stage that the order has
 * reached. A status without a stage reads as pending.
 */
export function statusChipText(order: SwapOrder, nvtSymbol: string): KeyedText {
  const { status, direction, token } = order;
  const ownStatus = OWN_TEXT_STATUSES.find((known) => known === status);
  if (ownStatus) {
    const fromToken = direction === "sell_nvt" ? nvtSymbol : token.toUpperCase();
    return { key: `otherAssets:swap.status.${ownStatus}`, values: { fromToken } };
  }
  if (status === "pending") {
    // An order can still be pending although its gasless transfer has failed, so the status alone
    // would hide the failure.
    const hasFailed = isSwapGaslessFailedBeforeBroadcast(order);
    return { key: `otherAssets:swap.statusChip.${hasFailed ? "failed" : "pending"}` };
  }
  const stage = getSwapStageInfo(order, nvtSymbol);
  return stage
    ? { key: `otherAssets:swap.stages.${stage.key}`, values: { token: stage.labelToken } }
    : { key: "otherAssets:swap.statusChip.pending" };
}

const { background, redPrimary } = AppColors;
/** The palette's white, green, and gray would make such small text hard to read. */
const white = "#FFFFFF";
const green = "#4D7C0F";
const gray = "#70727D";
type ChipColors = { color: string; backgroundColor: string };
/**
 * Also used for pending and for any other status that COLORS doesn't list.
 */
const WAITING: ChipColors = { color: background, backgroundColor: "#f1d26a" };
const IN_PROGRESS: ChipColors = { color: white, backgroundColor: "#146CFF" };
const FAILED: ChipColors = { color: white, backgroundColor: redPrimary };
const REFUNDED: ChipColors = { color: white, backgroundColor: gray };

/**
 * A failed send is colored as in progress here, and its text comes from a stage as well.
 */
const COLORS: Partial<Record<string, ChipColors>> = {
  completed: { color: white, backgroundColor: green },
  expired: FAILED,
  refunded: REFUNDED,
  cancelled: REFUNDED,
  mempool_seen: IN_PROGRESS,
  deposit_detected: IN_PROGRESS,
  confirming: IN_PROGRESS,
  sending: IN_PROGRESS,
  send_failed: IN_PROGRESS,
  refund_pending: IN_PROGRESS,
};

/**
 * The gasless failure is checked first, since a pending order would otherwise get the waiting
 * colors. Object.hasOwn keeps a status such as "constructor" from finding a member that every
 * object inherits.
 */
export const statusChipColors = (order: SwapOrder) =>
  isSwapGaslessFailedBeforeBroadcast(order)
    ? FAILED
    : (Object.hasOwn(COLORS, order.status) && COLORS[order.status]) || WAITING;
