// Constants shared by the screens for purchases, swaps, and orders.
import { OTHER_ASSETS_NETWORKS, type OtherAssetsNetwork } from "@/base/config/otherAssets";

/** Decimals of the relay's general limits, and of assets whose own decimals are unknown. */
export const TRADE_AMOUNT_DECIMALS = 6;

export const TRADE_KELV_ASSET_ID = "KELV";
/** The only assets that the trade screen offers for purchase. */
export const TRADE_BUY_ASSET_IDS: ReadonlySet<string> = new Set([TRADE_KELV_ASSET_ID]);

export const TRADE_NETWORK_DISPLAY_NAME = Object.fromEntries(
  Object.entries(OTHER_ASSETS_NETWORKS).map(([network, { tradeName }]) => [network, tradeName]),
) as Record<OtherAssetsNetwork, string>;

/** How long a purchase can be paid with a stablecoin. */
export const TRADE_ORDER_VALIDITY_SECONDS = 900;
/** How long a purchase can be paid with the dollar token. */
export const TRADE_TOVI_ORDER_VALIDITY_SECONDS = 1800;

export const SWAP_FAILED_STATUSES: ReadonlySet<string> = new Set([
  "expired",
  "refunded",
  "cancelled",
]);
export const BUY_IN_PROGRESS_STATUSES: ReadonlySet<string> = new Set([
  "pending_payment",
  "pending_delivery",
  "direct_delivery_claimed",
]);
export const BUY_FAILED_STATUSES: ReadonlySet<string> = new Set(["failed", "expired", "exhausted"]);

/** Swaps or airdrops per request. */
export const SWAP_HISTORY_PAGE_LIMIT = 50;
/** How long the names and decimals of assets stay fresh, and how long they're cached. In ms. */
export const TRADE_METADATA_STALE_TIME = 60_000;
export const TRADE_HISTORY_METADATA_CACHE_TIME = 1_800_000;

export const TRADE_ORDER_TYPE_FILTERS = ["swap", "buy", "airdrop"] as const;
export const TRADE_ORDER_STATUS_FILTERS = ["all", "inProgress", "completed", "failed"] as const;
export type TradeOrderTypeFilter = (typeof TRADE_ORDER_TYPE_FILTERS)[number];
export type TradeOrderStatusFilter = (typeof TRADE_ORDER_STATUS_FILTERS)[number];

/** The relay's names for these filters when it lists airdrops. */
export const AIRDROP_STATUS_BY_FILTER = {
  all: "all",
  inProgress: "pending",
  completed: "success",
  failed: "failed",
} satisfies Record<TradeOrderStatusFilter, string>;

/** Other chains are shown by the relay's name for them. */
export const AIRDROP_CHAIN_DISPLAY_NAME: Partial<Record<string, string>> = {
  norvane: "Norvane",
  ethereum: "Ethereum",
  bsc: "BSC",
  tron: "TRON",
};
