import type { State } from "./state";
import type { Weather } from "./weather";

/** Each coin's ID at the price service, and its usual price in dollars. */
const COINS = {
  KELV: { id: "kelv", price: "0.125" },
  BTC: { id: "bitcoin", price: "98500" },
  ETH: { id: "ethereum", price: "3450" },
  BNB: { id: "binancecoin", price: "690" },
  SOL: { id: "solana", price: "195" },
  TRX: { id: "tron", price: "0.25" },
  ZEC: { id: "zcash", price: "56" },
  USDT: { id: "tether", price: "1" },
  USDC: { id: "usd-coin", price: "1" },
} as const;
export type PricedCoin = keyof typeof COINS;

export type PriceList = ReturnType<typeof createPriceList>;

/** Current coin prices, which the services that sell or swap coins also use. */
export function createPriceList(keep: State["keep"], weather: Weather) {
  const changes = keep<Partial<Record<PricedCoin, string>>>("prices", () => ({}));
  const isKnown = (symbol: string): symbol is PricedCoin => Object.hasOwn(COINS, symbol);
  const of = (symbol: PricedCoin): string => {
    const usual = changes.value[symbol] ?? COINS[symbol].price;
    const level = symbol === "USDT" || symbol === "USDC" ? 1 : weather.level(symbol, 0.02);
    return level === 1 ? usual : String(Number((Number(usual) * level).toPrecision(6)));
  };
  return {
    /** A coin's current price in dollars. */
    of,
    find: (symbol: string): string | undefined => (isKnown(symbol) ? of(symbol) : undefined),
    /** The current prices of the coins with these IDs at the price service. */
    named: (ids: readonly string[]) =>
      (Object.keys(COINS) as PricedCoin[])
        .filter((symbol) => ids.includes(COINS[symbol].id))
        .map((symbol) => ({ id: COINS[symbol].id, price: of(symbol) })),
    change: (next: Partial<Record<PricedCoin, string>>) =>
      changes.set({ ...changes.value, ...next }),
  };
}
