import { useEffect, useState } from "react";
import type { PublicClient } from "viem";
import { createLatestOnly } from "@/base/async/latestOnly";
import { bn } from "@/base/amounts/decimal";
import { messageOf } from "@/base/errors/messageOf";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { useRetryWhileShown } from "@/ui/navigation/useRetryWhileShown";
import type { SwapToken } from "../contracts/swapTokens";
import { type QuoteRequest, readQuote, type SwapQuote } from "./quote";
import type { QuoteSide } from "./swapPaths";

type Problem = "noLiquidityPool" | "networkUnstable";
type QuoteResult = { key: string; quote?: SwapQuote; problem?: Problem; failedAt?: number };

const DEBOUNCE_MS = 500;

/**
 * The quote for what's in the form's fields, requested once the user stops typing. After a change, the old quote isn't
 * returned anymore, and `isLoading` is true until the new one arrives.
 */
function useQuote(
  networkMode: string,
  side: QuoteSide,
  tokenIn: SwapToken | undefined,
  tokenOut: SwapToken | undefined,
  amount: string,
) {
  const [answer, setAnswer] = useState<QuoteResult>();
  const [latestOnly] = useState(createLatestOnly);
  const [round, setRound] = useState(0);
  const shouldFetch = !!tokenIn && !!tokenOut && bn(amount).gt(0);
  const key = shouldFetch
    ? [
        networkMode,
        side,
        tokenIn.symbol,
        tokenIn.address,
        tokenOut.symbol,
        tokenOut.address,
        amount,
      ].join("|")
    : "";

  useEffect(() => {
    const isLatest = latestOnly.begin();
    if (!key || !tokenIn || !tokenOut) return undefined;
    const request: QuoteRequest = { side, tokenIn, tokenOut, amount };
    const fetchQuote = async (): Promise<QuoteResult> => {
      try {
        const client = createVexaClient(networkMode) as PublicClient;
        const quote = await readQuote(client, networkMode, request);
        return { key, quote, problem: quote ? undefined : "noLiquidityPool" };
      } catch (error) {
        console.warn("[useSwapQuote] Quote error:", messageOf(error).split("\n")[0]);
        return { key, problem: "networkUnstable", failedAt: Date.now() };
      }
    };
    const fetchIfLatest = async () => {
      const next = await fetchQuote();
      if (isLatest()) setAnswer(next);
    };
    const timer = setTimeout(() => {
      void fetchIfLatest();
    }, DEBOUNCE_MS);
    return () => clearTimeout(timer);
    // oxlint-disable-next-line react/exhaustive-deps -- `key` contains everything that the request depends on
  }, [key, round, latestOnly]);

  const own = answer?.key === key ? answer : undefined;
  const startRound = () => setRound((count) => count + 1);
  useRetryWhileShown(own?.failedAt, startRound);
  return {
    quote: key ? own?.quote : undefined,
    problem: key ? own?.problem : undefined,
    isLoading: key !== "" && !own,
    /** Gets a new quote, since others may have moved the price. */
    refetch: () => {
      setAnswer(undefined);
      startRound();
    },
  };
}

/** What `amountIn` buys. */
export const useSwapQuote = (
  networkMode: string,
  tokenIn: SwapToken | undefined,
  tokenOut: SwapToken | undefined,
  amountIn: string,
) => useQuote(networkMode, "in", tokenIn, tokenOut, amountIn);

/** What `amountOut` costs. */
export const useReverseSwapQuote = (
  networkMode: string,
  tokenIn: SwapToken | undefined,
  tokenOut: SwapToken | undefined,
  amountOut: string,
) => useQuote(networkMode, "out", tokenIn, tokenOut, amountOut);
