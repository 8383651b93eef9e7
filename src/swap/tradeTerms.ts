// The fixed values that the screens of buying, swapping and orders share.
import { OTHER_ASSETS_NETWORKS, type OtherAssetsNetwork } from "@/base/config/otherAssets";

/** Of the relay's limits that hold for every asset. */
export const TRADE_AMOUNT_DECIMALS = 6;

/** What the trade screen opens with from that coin's own page. */
export const TRADE_KELV_ASSET_ID = "KELV";
/** Of the assets that can be bought, those that the trade screen offers. */
export const TRADE_BUY_ASSET_IDS: ReadonlySet<string> = new Set([TRADE_KELV_ASSET_ID]);

export const TRADE_NETWORK_DISPLAY_NAME = Object.fromEntries(
  Object.entries(OTHER_ASSETS_NETWORKS).map(([network, { tradeName }]) => [network, tradeName]),
) as Record<OtherAssetsNetwork, string>;

/** How long an order to buy can be paid: in a stablecoin, and in the dollar token. */
export const TRADE_ORDER_VALIDITY_SECONDS = 900;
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

/** Of swaps and of airdrops, in one read. */
export const SWAP_HISTORY_PAGE_LIMIT = 50;
/** Names and decimals of assets, as screens with old orders ask for them. */
export const TRADE_METADATA_STALE_TIME = 60_000;
export const TRADE_HISTORY_METADATA_CACHE_TIME = 1_800_000;

export const TRADE_ORDER_TYPE_FILTERS = ["swap", "buy", "airdrop"] as const;
export const TRADE_ORDER_STATUS_FILTERS = ["all", "inProgress", "completed", "failed"] as const;
export type TradeOrderTypeFilter = (typeof TRADE_ORDER_TYPE_FILTERS)[number];
export type TradeOrderStatusFilter = (typeof TRADE_ORDER_STATUS_FILTERS)[number];

/** As the relay names them when it lists airdrops. */
export const AIRDROP_STATUS_BY_FILTER = {
  all: "all",
  inProgress: "pending",
  completed: "success",
  failed: "failed",
} satisfies Record<TradeOrderStatusFilter, string>;

/** Any other chain shows as it comes. */
export const AIRDROP_CHAIN_DISPLAY_NAME: Partial<Record<string, string>> = {
  norvane: "Norvane",
  ethereum: "Ethereum",
  bsc: "BSC",
  tron: "TRON",
};
