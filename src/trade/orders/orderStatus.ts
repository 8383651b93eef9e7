// An order's status: which filter it belongs to, its color, and its label.
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import type { TextKey } from "@/i18n/keys";
import {
  isSwapGaslessFailedBeforeBroadcast,
  swapOrderStatusLabelKey,
  type SwapOrder,
} from "@/swap/relay/order";
import {
  THORCHAIN_COMPLETED_STATUSES,
  THORCHAIN_FAILED_STATUSES,
  thorchainDisplayStatus,
  thorchainStatusLabelKey,
} from "@/swap/thorchain/relay/thorchainOrder";
import {
  BUY_FAILED_STATUSES,
  BUY_IN_PROGRESS_STATUSES,
  SWAP_FAILED_STATUSES,
  type TradeOrderStatusFilter,
} from "@/swap/tradeTerms";
import { OrderStatusEnum } from "../buy/payOrder";
import { swapItem, type TradeOrderItem } from "./orderItem";
import { STATE_TEXT_COLORS } from "@/ui/text/stateColors";

type StatusGroup = Exclude<TradeOrderStatusFilter, "all">;

/** If the wallet doesn't know the status, a swap counts as in progress, and a purchase is only listed under "all". */
const STATUS_GROUPS: Record<
  TradeOrderItem["kind"],
  Record<"completed" | "failed", ReadonlySet<string>> & { inProgress?: ReadonlySet<string> }
> = {
  swap: {
    completed: new Set(["completed"]),
    failed: new Set([...SWAP_FAILED_STATUSES, "failed"]),
  },
  buy: {
    completed: new Set(["completed"]),
    failed: BUY_FAILED_STATUSES,
    inProgress: BUY_IN_PROGRESS_STATUSES,
  },
  thorchain: { completed: THORCHAIN_COMPLETED_STATUSES, failed: THORCHAIN_FAILED_STATUSES },
};

/** The user normally paid nothing for these orders, so they're shown in gray, not in red. */
const OVER_WITHOUT_LOSS: ReadonlySet<string> = new Set(["expired", "cancelled"]);

/** The status as shown to the user. If a swap's deposit never left the wallet, it's "failed". */
function statusOf(item: TradeOrderItem): string {
  switch (item.kind) {
    case "swap": {
      const { swapOrder: order } = item;
      return swapOrderStatusLabelKey(order.status, isSwapGaslessFailedBeforeBroadcast(order));
    }
    case "buy":
      return item.buyOrder.latestStatus;
    case "thorchain":
      return thorchainDisplayStatus(item.thorchainOrder);
  }
}

export function statusGroupOf(item: TradeOrderItem): StatusGroup | undefined {
  const status = statusOf(item);
  const { completed, failed, inProgress } = STATUS_GROUPS[item.kind];
  if (completed.has(status)) return "completed";
  if (failed.has(status)) return "failed";
  return !inProgress || inProgress.has(status) ? "inProgress" : undefined;
}

export const matchesStatusFilter = (
  item: TradeOrderItem,
  filter: TradeOrderStatusFilter,
): boolean => filter === "all" || statusGroupOf(item) === filter;

export const isSwapOrderInProgress = (order: SwapOrder): boolean =>
  statusGroupOf(swapItem(order)) === "inProgress";

export type OrderTone = { color: string; backgroundColor: string };

const tones = (
  { success, error, inProgress }: (typeof STATE_TEXT_COLORS)[ColorMode],
  muted: OrderTone,
) => ({
  success: { color: success, backgroundColor: AppColors.bgGreenTransparent },
  failure: { color: error, backgroundColor: AppColors.bgRedTransparent },
  inProgress: { color: inProgress, backgroundColor: AppColors.bgBlueTransparent },
  muted,
});
const TONES = {
  dark: tones(STATE_TEXT_COLORS.dark, {
    color: AppColors.contentTertiary,
    backgroundColor: AppColors.bgSecondary,
  }),
  light: tones(STATE_TEXT_COLORS.light, {
    color: AppColorsLight.text,
    backgroundColor: "rgba(28, 32, 36, 0.08)",
  }),
};

export function orderStatusTone(item: TradeOrderItem, dark: boolean): OrderTone {
  const { success, failure, inProgress, muted } = TONES[dark ? "dark" : "light"];
  const group = statusGroupOf(item);
  if (group === "completed") return success;
  if (group !== "failed") return inProgress;
  return OVER_WITHOUT_LOSS.has(statusOf(item)) ? muted : failure;
}

export function airdropStatusTone(status: string, dark = true): OrderTone {
  const { success, failure, inProgress } = TONES[dark ? "dark" : "light"];
  if (status === "success") return success;
  return status === "failed" ? failure : inProgress;
}

const TRANSLATED_STATUSES = [
  "pending",
  "mempool_seen",
  "deposit_detected",
  "confirming",
  "sending",
  "send_failed",
  "refund_pending",
  "refunded",
  "completed",
  "expired",
  "cancelled",
  "failed",
  "exhausted",
  "pending_payment",
  "pending_delivery",
  "direct_delivery_claimed",
] as const;

/** The key of a translation, or a text that's shown as it is. */
export type StatusLabel = { key: TextKey } | { text: string };

/** `isBeingPaid`: this wallet has paid for the purchase, but the service hasn't counted the payment yet. */
export function orderStatusLabel(item: TradeOrderItem, isBeingPaid = false): StatusLabel {
  if (isBeingPaid) return { key: "trade:orders.status.receivingPayment" };
  const status = statusOf(item);
  const own = TRANSLATED_STATUSES.find((known) => known === status);
  const key = own ? (`trade:orders.status.${own}` as const) : thorchainStatusLabelKey(status);
  if (key) return { key };
  const statusTexts: Partial<Record<string, string>> = OrderStatusEnum;
  return { text: (item.kind === "buy" && statusTexts[status]) || status };
}

const AIRDROP_TEXTS = {
  pending: "trade:airdrop.status.pending",
  success: "trade:airdrop.status.success",
  failed: "trade:airdrop.status.failed",
} satisfies Record<string, TextKey>;

export const airdropStatusLabel = (status: string): StatusLabel =>
  Object.hasOwn(AIRDROP_TEXTS, status)
    ? { key: AIRDROP_TEXTS[status as keyof typeof AIRDROP_TEXTS] }
    : { text: status };
