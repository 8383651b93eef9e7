// The rates at which the service sells. Codes must never change: the wallet uses them to find the coin of old orders.
import BigNumber from "bignumber.js";
import { type CoinName, DOLLARS, ETHER, STABLECOINS } from "./currencies";

/** The tiers' limits, as amounts to pay. These are round numbers, so rounding leaves no gaps between tiers. */
const DOLLAR_TIER_LIMITS = ["5", "200", "5000", "50000"];
const ETHER_TIER_LIMITS = ["0.001", "0.25", "5", "20"];
/** Bigger purchases get a better rate. */
const TIER_BONUSES = ["1", "1.005", "1.01"];
/** Shown with the middle tier's rates, but never charged. */
const FIXED_FEE = "0.5";

type Option = {
  currencies: readonly string[];
  codes: readonly string[];
  ends: readonly string[];
  /** Decimals of the ranges' lower bounds. */
  decimals: number;
  fee?: string;
};
const dollarOption = (codes: readonly string[], currencies = STABLECOINS): Option => ({
  currencies,
  codes,
  ends: DOLLAR_TIER_LIMITS,
  decimals: 2,
  fee: FIXED_FEE,
});
const OPTIONS: Record<CoinName, readonly Option[]> = {
  KELV: [
    dollarOption(["AS1", "AS2", "AS3"], DOLLARS),
    { currencies: ETHER, codes: ["AS4", "AS5", "AS6"], ends: ETHER_TIER_LIMITS, decimals: 3 },
  ],
  DORU: [dollarOption(["VD81", "VD82", "VD83"])],
  TOVI: [dollarOption(["TV1", "TV2", "TV3"])],
};

/** How much of each coin one dollar buys, and the price of one ETH in dollars. */
export type Rates = Record<CoinName, BigNumber> & { ETH: BigNumber };

function tiersOf({ currencies, codes, ends, decimals, fee }: Option, perUnit: BigNumber) {
  const rates = TIER_BONUSES.map((factor) => perUnit.times(factor).decimalPlaces(6));
  return codes.map((code, index) => {
    const rate = rates[index]!;
    const least = rates[Math.max(0, index - 1)]!.times(ends[index]!);
    const range = {
      minAmount: least.div(rate).decimalPlaces(decimals, BigNumber.ROUND_DOWN).toFixed(),
      maxAmount: ends[index + 1]!,
    };
    return {
      code,
      minPayAmount: least.toFixed(),
      maxPayAmount: rate.times(ends[index + 1]!).toFixed(),
      amountToOneUnit: rate.toFixed(),
      cryptoPayAmountRanges: currencies.map((paymentCurrencyId) => ({
        paymentCurrencyId,
        ...range,
      })),
      ...(index === 1 && fee && { fixedFeeAmount: fee }),
    };
  });
}

export const optionsOf = (coin: CoinName, rates: Rates) =>
  OPTIONS[coin].map((option) => ({
    paymentCurrencyIds: option.currencies,
    tiers: tiersOf(
      option,
      option.ends === ETHER_TIER_LIMITS ? rates[coin].times(rates.ETH) : rates[coin],
    ),
  }));

type Tier = ReturnType<typeof tiersOf>[number];

export function findTier(code: string, rates: Rates): { coin: CoinName; tier: Tier } | undefined {
  for (const coin of Object.keys(OPTIONS) as CoinName[]) {
    const tier = optionsOf(coin, rates)
      .flatMap(({ tiers }) => tiers)
      .find((one) => one.code === code);
    if (tier) return { coin, tier };
  }
  return undefined;
}
