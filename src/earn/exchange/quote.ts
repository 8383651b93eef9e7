// Quotes from the exchange: what a swap would pay out, or what it would cost. Load this module only where it's needed:
// it imports viem, which is large.
import { formatUnits, parseUnits, type PublicClient } from "viem";
import { bn, floor } from "@/base/amounts/decimal";
import { getSwapContracts } from "../contracts/contracts";
import { getDoruToken, type SwapToken } from "../contracts/swapTokens";
import { readOr } from "../wallet/readOr";
import { candidatesFor, type Candidate, type QuoteSide, type SwapRoute } from "./swapPaths";

export type QuoteRequest = {
  side: QuoteSide;
  tokenIn: SwapToken;
  tokenOut: SwapToken;
  /** What the user typed, in whole tokens. */
  amount: string;
};
export type SwapQuote = {
  /** The calculated amount of the other token, as shown. `amountRaw` is exact, in base units. */
  amount: string;
  amountRaw: bigint;
  route: SwapRoute;
};

/**
 * Cuts the amount off after 6 fraction digits. A tiny amount is rounded instead and keeps its zeros, so that it doesn't
 * show as "0".
 */
export function quoteText(raw: bigint, decimals: number): string {
  const amount = bn(formatUnits(raw, decimals));
  if (amount.gt(0) && amount.lt("0.000001")) return amount.toFixed(6);
  return bn(floor(amount, 6)).toFixed();
}

/** Undefined if no pool can do the swap. Rejects if the node doesn't respond. */
export async function readQuote(
  client: PublicClient,
  networkMode: string,
  { side, tokenIn, tokenOut, amount }: QuoteRequest,
): Promise<SwapQuote | undefined> {
  const { address: quoter, abi } = getSwapContracts(networkMode).quoterV2;
  if (!quoter) return undefined;
  const [typed, other] = side === "in" ? [tokenIn, tokenOut] : [tokenOut, tokenIn];
  const units = parseUnits(amount, typed.decimals);
  if (units <= 0n) return undefined;

  const fetchRouteQuote = async ({ encoded, route }: Candidate) => {
    const functionName = side === "in" ? "quoteExactInput" : "quoteExactOutput";
    const args = [encoded, units] as const;
    const answer = await readOr(undefined, () =>
      client.simulateContract({ address: quoter, abi, functionName, args }),
    );
    return answer && { amountRaw: answer.result[0], route };
  };
  // Requests quotes for all routes at the same time. A failed request only matters if no other route has a quote.
  const answers = await Promise.allSettled(
    candidatesFor(side, tokenIn, tokenOut, getDoruToken(networkMode)).map(fetchRouteQuote),
  );
  const found = answers.flatMap((answer) =>
    answer.status === "fulfilled" && answer.value ? [answer.value] : [],
  );
  const failed = answers.find((answer) => answer.status === "rejected");
  if (found.length === 0 && failed) throw failed.reason;
  const best = found.reduce<(typeof found)[number] | undefined>((best, one) => {
    if (!best) return one;
    const isBetter =
      side === "in" ? one.amountRaw > best.amountRaw : one.amountRaw < best.amountRaw;
    return isBetter ? one : best;
  }, undefined);
  return best && { ...best, amount: quoteText(best.amountRaw, other.decimals) };
}
