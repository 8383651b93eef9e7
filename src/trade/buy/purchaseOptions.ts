// What the buy service sells, and at which rates.
import { bn } from "@/base/amounts/decimal";
import {
  count,
  nonEmptyText,
  listOf,
  nullableListOf,
  number,
  record,
  text,
  type Schema,
  type Infer,
} from "@/base/validation/schemas";

/**
 * An amount as a decimal string, even if the service sends a number. Strings that aren't numbers are accepted here, but
 * ignored when the prices are used.
 */
export const amountText: Schema<string> = (value) =>
  number(value) === undefined ? text(value) : bn(value as number).toFixed();

const payRangeSchema = record({
  paymentCurrencyId: nonEmptyText,
  minAmount: amountText,
  maxAmount: amountText,
});

const buyRateTierSchema = record(
  {
    code: nonEmptyText,
    /** Despite their names, these two limit the amount received, in the bought asset. */
    minPayAmount: amountText,
    maxPayAmount: amountText,
    /** Units received for one unit paid. */
    amountToOneUnit: amountText,
    /** The limits of the amount paid, in each currency. */
    cryptoPayAmountRanges: nullableListOf(payRangeSchema),
  },
  /** In the payment currency. */
  { fixedFeeAmount: amountText },
);
export type BuyRateTier = Infer<typeof buyRateTierSchema>;

const buyOptionSchema = record({
  paymentCurrencyIds: listOf(nonEmptyText),
  tiers: listOf(buyRateTierSchema),
});
export type BuyOption = Infer<typeof buyOptionSchema>;

const buyAssetSchema = record({
  /** "KELV", "DORU", or a token's identifier. */
  id: nonEmptyText,
  symbol: text,
  decimals: count,
  buyOptions: listOf(buyOptionSchema),
});
export type BuyAsset = Infer<typeof buyAssetSchema>;

const paymentCurrencySchema = record(
  { id: nonEmptyText, symbol: text, decimals: count },
  {
    chainId: count,
    chainName: text,
    /** "norvane_deposit": paid in tokens on the main chain. */
    paymentProvider: text,
  },
);
export type PaymentCurrency = Infer<typeof paymentCurrencySchema>;

export const purchaseOptionsSchema = record(
  { assets: listOf(buyAssetSchema), paymentCurrencies: listOf(paymentCurrencySchema) },
  /** The KELV that the service can still sell, in sub-units. */
  { txMaxSpendable: amountText },
);
export type PurchaseOptions = Infer<typeof purchaseOptionsSchema>;

/** An asset without its prices, which change all the time. */
export type BuyAssetInfo = Pick<BuyAsset, "id" | "symbol" | "decimals">;

export type Catalog = {
  assets: BuyAssetInfo[];
  paymentCurrencies: PaymentCurrency[];
  /** The asset that each price tier belongs to. An order has only its tier's code, not its asset. */
  assetIdByCode: Partial<Record<string, string>>;
};

export function catalogOf({ assets, paymentCurrencies }: PurchaseOptions): Catalog {
  const codes = assets.flatMap(({ id, buyOptions }) =>
    buyOptions.flatMap(({ tiers }) => tiers.map(({ code }) => [code, id] as const)),
  );
  return {
    assets: assets.map(({ id, symbol, decimals }) => ({ id, symbol, decimals })),
    paymentCurrencies,
    // If two assets have the same code, the first one counts, so it must be written last.
    assetIdByCode: Object.fromEntries(codes.reverse()),
  };
}
