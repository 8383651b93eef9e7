// What the swap relay offers: its pairs, its fees and its limits.
import {
  flag,
  listOf,
  listOrNull,
  mapOf,
  number,
  record,
  text,
  textOrNumber,
  type ReadBy,
} from "@/base/answers/readers";
import type { SwapOrder } from "./order";
import { normalizeOrderChain } from "./swapChains";

/** A decimal amount or a percentage; its reader decides which. */
const value = textOrNumber;

const fees = mapOf(record({}, { fee: value, fee_type: text }));
const flatFees = mapOf(record({}, { flat_fee: value, fee_type: text }));
const limits = mapOf(record({}, { min: value, max: value }));

export const swapConfig = record(
  {},
  {
    /** By chain. */
    buy_fees: fees,
    buy_limits: limits,
    /** By user token. */
    sell_fees: fees,
    sell_limits: limits,
    /** By user token, then by chain. */
    nvts: mapOf(flatFees),
    chains: flatFees,
    flat_fee: value,
    fee_type: text,
    /** In millionths of a token. */
    min_amount: value,
    max_amount: value,
  },
);
export type SwapConfig = ReadBy<typeof swapConfig>;

const supportedNvt = record({ identifier: text, symbol: text }, { decimals: number });
export const supportedNvts = record({ supported_nvts: listOrNull(supportedNvt) });
export type SwapSupportedNvt = ReadBy<typeof supportedNvt>;

const supportedOtherAsset = record(
  { chain: text, symbol: text },
  {
    decimals: number,
    chain_id: number,
    /** Of the token's contract. */
    address: text,
    gas_payment_methods: listOf(text),
    gasless_fee_type: text,
    gasless_fee_value: value,
  },
);
export const supportedOtherAssets = record({
  supported_other_assets: listOrNull(supportedOtherAsset),
});
export type SwapSupportedAsset = ReadBy<typeof supportedOtherAsset>;

/** The relay's entry for an order's stablecoin. */
export const findSupportedAsset = (
  assets: readonly SwapSupportedAsset[] | undefined,
  { chain, token }: Pick<SwapOrder, "chain" | "token">,
): SwapSupportedAsset | undefined =>
  assets?.find(
    (asset) =>
      normalizeOrderChain(asset.chain) === normalizeOrderChain(chain) &&
      asset.symbol.toLowerCase() === token.toLowerCase(),
  );

export const swapSwitches = record(
  {},
  {
    global: record({}, { enabled: flag }),
    switches: listOf(record({}, { platform: text, direction: text, chain: text, token: text })),
  },
);
export type SwapSwitches = ReadBy<typeof swapSwitches>;
