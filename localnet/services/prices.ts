import type { PricedCoin } from "../priceList";
import { type ServiceContext, Reply } from "../service";

/** An exchange's ticker, and a service for coin prices. */
export function prices({ route, prices: list }: ServiceContext) {
  route("GET /net/mexc/api/v3/ticker/price", ({ query }) => {
    const symbol = query.get("symbol") ?? "";
    const price = symbol.endsWith("USDT") ? list.find(symbol.slice(0, -4)) : undefined;
    return price === undefined
      ? new Reply(400, { code: -1121, msg: "Invalid symbol." })
      : { symbol, price };
  });
  route("GET /net/gecko/api/v3/simple/price", ({ query }) =>
    Object.fromEntries(
      list
        .named((query.get("ids") ?? "").split(","))
        .map(({ id, price }) => [id, { usd: Number(price) }]),
    ),
  );

  return {
    /** Sets prices in dollars by symbol, such as {"KELV": "0.2"}, until the next reset. */
    change: (next: Partial<Record<PricedCoin, string>>) => list.change(next),
  };
}
