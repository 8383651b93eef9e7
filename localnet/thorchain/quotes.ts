// What a swap through Thorchain costs and yields at today's prices. The token is worth a dollar.
import type { PriceList } from "../priceList";
import { inBaseUnits, rescale } from "../swap/terms";
import { type CoinChain, COINS } from "./coins";

export const KINDS = ["tovi_buy", "tovi_sell"] as const;
export type Kind = (typeof KINDS)[number];

/** In dollars. */
export type Terms = {
  least: number;
  most: number;
  /** Outside this range the relay still swaps, but advises against it. */
  recommendedLeast: number;
  recommendedMost: number;
  /** Half of what's in each pool. The smaller it is, the more a swap moves the price. */
  depth: number;
};

/**
 * New wallets can reach these limits: they get more of each coin than the recommended maximum, and more of some coins
 * than the maximum.
 */
export const DEFAULT_TERMS: Terms = {
  least: 5,
  most: 3000,
  recommendedLeast: 10,
  recommendedMost: 200,
  depth: 20_000,
};

export const TOVI_DECIMALS = 2;
/** Decimals of Thorchain's amounts, whatever the coin. */
const POOL_DECIMALS = 8;
const DOLLAR = 10n ** BigInt(POOL_DECIMALS);
const USDC_DECIMALS = 6;
/** The fee for sending the swap's result to its chain. */
const OUTBOUND = DOLLAR / 2n;
/** The relay's own fee is at least 20 cents. */
const MIN_FEE = DOLLAR / 5n;
const FEE_IN_1000 = 3n;
const CENT = DOLLAR / 100n;

/** What the deposit's transaction may cost, in the coin's base units. */
const GAS_RESERVES: Record<CoinChain, string> = {
  ethereum: "400000000000000",
  bsc: "400000000000000",
  bitcoin: "3000",
  solana: "210000",
  tron: "1600000",
  zcash: "25000",
};

type FeeLine = { kind: string; asset: string; amount: string };
export type Offer = {
  kind: Kind;
  chain: CoinChain;
  /** In base units of the asset concerned. */
  amountIn: string;
  estimatedOut: string;
  minimumOut: string;
  /** In hundred-millionths of a dollar: the least that the first leg must yield. */
  minimumStable: string;
  feeLines: FeeLine[];
  impactBps: number;
};

/** Converts between base units of a coin and hundred-millionths of a dollar. */
function pricesOf(prices: PriceList, chain: CoinChain) {
  const { symbol, decimals } = COINS[chain];
  const price = inBaseUnits(prices.of(symbol), POOL_DECIMALS);
  const coinScale = 10n ** BigInt(decimals);
  return {
    worthOfCoin: (amount: bigint) => (amount * price) / coinScale,
    /** Rounded down to the precision of Thorchain's amounts. */
    coinFor: (worth: bigint) => rescale((worth * DOLLAR) / price, POOL_DECIMALS, decimals),
  };
}

/** The offer, or the error code if the relay rejects the amount. */
export function offerFor(
  prices: PriceList,
  terms: Terms,
  { kind, chain, amountIn }: Pick<Offer, "kind" | "chain" | "amountIn">,
): Offer | string {
  const { worthOfCoin, coinFor } = pricesOf(prices, chain);
  const isBuy = kind === "tovi_buy";
  const paid = BigInt(amountIn);
  const worth = isBuy ? worthOfCoin(paid) : rescale(paid, TOVI_DECIMALS, POOL_DECIMALS);
  const share = (worth * FEE_IN_1000) / 1000n;
  const fee = ((share > MIN_FEE ? share : MIN_FEE) / CENT) * CENT;
  if (worth <= fee + OUTBOUND) return "amount_below_fee";
  if (worth < BigInt(terms.least) * DOLLAR) return "amount_below_minimum";
  if (worth > BigInt(terms.most) * DOLLAR) return "amount_above_maximum";

  const impactBps = (worth * 10_000n) / (worth + BigInt(terms.depth) * DOLLAR);
  const swapped = worth - (worth * impactBps) / 10_000n - OUTBOUND;
  const result = swapped - fee;
  const estimated = isBuy ? rescale(result, POOL_DECIMALS, TOVI_DECIMALS) : coinFor(result);
  const least = (amount: bigint) => String((amount * 99n) / 100n);
  return {
    kind,
    chain,
    amountIn,
    estimatedOut: String(estimated),
    minimumOut: least(estimated),
    minimumStable: least(swapped),
    feeLines: [
      isBuy
        ? { kind: "nvt", asset: "usdc", amount: String(rescale(fee, POOL_DECIMALS, USDC_DECIMALS)) }
        : {
            kind: "nvt",
            asset: "tovi",
            amount: String(rescale(fee, POOL_DECIMALS, TOVI_DECIMALS)),
          },
      { kind: "outbound", asset: COINS[chain].asset, amount: String(coinFor(OUTBOUND)) },
    ],
    impactBps: Number(impactBps),
  };
}

export function offerJson(prices: PriceList, terms: Terms, offer: Offer) {
  const { kind, chain } = offer;
  const { symbol, decimals } = COINS[chain];
  const { coinFor } = pricesOf(prices, chain);
  const isBuy = kind === "tovi_buy";
  const paidFor = (dollars: number) =>
    String(
      isBuy
        ? coinFor(BigInt(dollars) * DOLLAR)
        : rescale(BigInt(dollars) * DOLLAR, POOL_DECIMALS, TOVI_DECIMALS),
    );
  return {
    kind,
    amount_in: offer.amountIn,
    estimated_out: offer.estimatedOut,
    minimum_out: offer.minimumOut,
    fee_lines: offer.feeLines,
    gas_reserve: GAS_RESERVES[chain],
    coin: { symbol, chain, decimals },
    recommended_min_amount_in: paidFor(terms.recommendedLeast),
    recommended_max_amount_in: paidFor(terms.recommendedMost),
    recommended_decimals: isBuy ? decimals : TOVI_DECIMALS,
    price_impact_bps: offer.impactBps,
  };
}
