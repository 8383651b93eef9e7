// Asks the exchange what a swap would give, or cost. Load this module only where a quote is wanted: the chain's library
// is large.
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
  /** Of the side that was typed, in whole tokens. */
  amount: string;
};
export type SwapQuote = {
  /** Of the other side, as shown and in base units. */
  amount: string;
  amountRaw: bigint;
  route: SwapRoute;
};

/** At most 6 fraction digits, cut off; but a speck doesn't show as nothing. */
export function quoteText(raw: bigint, decimals: number): string {
  const amount = bn(formatUnits(raw, decimals));
  if (amount.gt(0) && amount.lt("0.000001")) return amount.toFixed(6);
  return bn(floor(amount, 6)).toFixed();
}

/** Nothing where no pool can do it. Rejects when the node doesn't answer. */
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
  // All at once; one that the node didn't answer is no pool too few.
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
