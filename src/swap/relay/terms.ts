// The swap relay's pairs, fees, and limits.
import {
  flag,
  listOf,
  nullableListOf,
  mapOf,
  number,
  record,
  text,
  textOrNumber,
  type Infer,
} from "@/base/validation/schemas";
import type { SwapOrder } from "./order";
import { normalizeOrderChain } from "./swapChains";

/** An amount or a percentage, depending on the field. */
const valueSchema = textOrNumber;

/**
 * Both fields of an entry are optional, so finding a key doesn't mean that its fee is known.
 */
const feesSchema = mapOf(record({}, { fee: valueSchema, fee_type: text }));
/**
 * Used at two depths: directly by chain in `chains`, and as the inner map of `nvts`, where a fee
 * is found by user token and then by chain.
 */
const flatFeesSchema = mapOf(record({}, { flat_fee: valueSchema, fee_type: text }));
/**
 * Each bound is optional by itself, so an entry may limit only one side.
 */
const limitsSchema = mapOf(record({}, { min: valueSchema, max: valueSchema }));

export const swapConfigSchema = record(
  {},
  {
    /** By chain. */
    buy_fees: feesSchema,
    buy_limits: limitsSchema,
    /** By user token. */
    sell_fees: feesSchema,
    sell_limits: limitsSchema,
    /** By user token, then by chain. */
    nvts: mapOf(flatFeesSchema),
    chains: flatFeesSchema,
    flat_fee: valueSchema,
    fee_type: text,
    /** In millionths of a token. */
    min_amount: valueSchema,
    max_amount: valueSchema,
  },
);
export type SwapConfig = Infer<typeof swapConfigSchema>;

/**
 * Decimals may be missing, so amounts can't be scaled on the strength of an entry alone.
 */
const supportedNvtSchema = record({ identifier: text, symbol: text }, { decimals: number });
/**
 * The key must be there, though its list may be null. The parsed value is typed as a plain array,
 * which getSwapSupportedNvts returns as it is.
 */
export const supportedNvtsSchema = record({ supported_nvts: nullableListOf(supportedNvtSchema) });
export type SwapSupportedNvt = Infer<typeof supportedNvtSchema>;

/**
 * Chain and symbol are required because findSupportedAsset compares them without checking that
 * they exist. The other fields may be missing.
 */
const supportedOtherAssetSchema = record(
  { chain: text, symbol: text },
  {
    decimals: number,
    chain_id: number,
    /** The token's contract address. */
    address: text,
    gas_payment_methods: listOf(text),
    gasless_fee_type: text,
    gasless_fee_value: valueSchema,
  },
);
export const supportedOtherAssetsSchema = record({
  supported_other_assets: nullableListOf(supportedOtherAssetSchema),
});
export type SwapSupportedAsset = Infer<typeof supportedOtherAssetSchema>;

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

/**
 * Fields at each level are optional. An entry that names no chain or token has undefined there,
 * and the reader of the switches has to decide what that covers.
 */
export const swapSwitchesSchema = record(
  {},
  {
    global: record({}, { enabled: flag }),
    switches: listOf(record({}, { platform: text, direction: text, chain: text, token: text })),
  },
);
export type SwapSwitches = Infer<typeof swapSwitchesSchema>;
