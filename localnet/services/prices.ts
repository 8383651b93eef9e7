import { type Desk, Reply } from "../service";

/** Dollars a coin, by the coin's symbol and by its name at the coin-price service. */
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
type Symbol = keyof typeof COINS;

/** An exchange's ticker, and a service that knows the prices of coins. */
export function prices({ route, keep }: Desk) {
  const changes = keep<Partial<Record<Symbol, string>>>("prices", () => ({}));
  const priceOf = (symbol: string) =>
    Object.hasOwn(COINS, symbol)
      ? (changes.value[symbol as Symbol] ?? COINS[symbol as Symbol].price)
      : undefined;

  route("GET /net/mexc/api/v3/ticker/price", ({ query }) => {
    const symbol = query.get("symbol") ?? "";
    const price = symbol.endsWith("USDT") ? priceOf(symbol.slice(0, -4)) : undefined;
    return price === undefined
      ? new Reply(400, { code: -1121, msg: "Invalid symbol." })
      : { symbol, price };
  });
  route("GET /net/gecko/api/v3/simple/price", ({ query }) => {
    const wanted = (query.get("ids") ?? "").split(",");
    const known = Object.entries(COINS).filter(([, { id }]) => wanted.includes(id));
    return Object.fromEntries(
      known.map(([symbol, { id }]) => [id, { usd: Number(priceOf(symbol)) }]),
    );
  });

  return {
    /** Sets prices in dollars by symbol, such as {"KELV": "0.2"}; they last until a reset. */
    change: (next: Partial<Record<Symbol, string>>) => changes.set({ ...changes.value, ...next }),
  };
}
