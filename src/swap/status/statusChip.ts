// How an order stands, in a word or two.
import { AppColors } from "@/base/theme/palette";
import type { KeyedText } from "@/i18n/keys";
import { isSwapGaslessFailedBeforeBroadcast, type SwapOrder } from "../relay/order";
import { getSwapStageInfo } from "../relay/stages";

const OWN_WORDS = ["completed", "expired", "refund_pending", "refunded", "cancelled"] as const;

export function statusChipText(order: SwapOrder, nvtSymbol: string): KeyedText {
  const { status, direction, token } = order;
  const own = OWN_WORDS.find((known) => known === status);
  if (own) {
    const fromToken = direction === "sell_nvt" ? nvtSymbol : token.toUpperCase();
    return { key: `otherAssets:swap.status.${own}`, values: { fromToken } };
  }
  if (status === "pending") {
    const hasFailed = isSwapGaslessFailedBeforeBroadcast(order);
    return { key: `otherAssets:swap.statusChip.${hasFailed ? "failed" : "pending"}` };
  }
  const stage = getSwapStageInfo(order, nvtSymbol);
  return stage
    ? { key: `otherAssets:swap.stages.${stage.key}`, values: { token: stage.labelToken } }
    : { key: "otherAssets:swap.statusChip.pending" };
}

const { background, redPrimary } = AppColors;
/** The palette's own, and its green and grey, leave small words hard to read. */
const white = "#FFFFFF";
const green = "#4D7C0F";
const gray = "#70727D";
type Look = { color: string; backgroundColor: string };
const WAITING: Look = { color: background, backgroundColor: "#f1d26a" };
const UNDER_WAY: Look = { color: white, backgroundColor: "#146CFF" };
const FAILED: Look = { color: white, backgroundColor: redPrimary };
const GIVEN_BACK: Look = { color: white, backgroundColor: gray };

const COLORS: Partial<Record<string, Look>> = {
  completed: { color: white, backgroundColor: green },
  expired: FAILED,
  refunded: GIVEN_BACK,
  cancelled: GIVEN_BACK,
  mempool_seen: UNDER_WAY,
  deposit_detected: UNDER_WAY,
  confirming: UNDER_WAY,
  sending: UNDER_WAY,
  send_failed: UNDER_WAY,
  refund_pending: UNDER_WAY,
};

export const statusChipColors = (order: SwapOrder) =>
  isSwapGaslessFailedBeforeBroadcast(order)
    ? FAILED
    : (Object.hasOwn(COLORS, order.status) && COLORS[order.status]) || WAITING;
