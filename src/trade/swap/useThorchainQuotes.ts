import { useEffect, useEffectEvent, useState } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { isServiceTimeKnown, serviceClockOffset } from "@/base/http/serviceClock";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import type { SwapRequestSigner } from "@/swap/relay/requestSigning";
import type { ThorchainKind, ThorchainQuote } from "@/swap/thorchain/relay/thorchainClient";
import { swapClientPlatform } from "@/swap/thorchain/relay/thorchainCoins";
import { mapThorchainQuoteError, thorchainErrorCode } from "@/swap/thorchain/relay/thorchainErrors";
import { useThorchainQuote } from "@/swap/thorchain/relay/thorchainQueries";
import { useRetryWhileShown } from "@/ui/navigation/useRetryWhileShown";
import { isThorchainQuoteRangeError } from "./priceImpact";
import type { ThorchainPairOption } from "./swapFormState";

const DEBOUNCE_MS = 200;
const MIN_LIFETIME_MS = 1000;

export const ASSET_DISABLED_CODE = "asset_disabled";
export const QUOTE_EXPIRED_CODE = "quote_expired";

/** How long to trust a new quote that seems expired if the device's clock may be wrong. */
const TRUSTED_MS = 15_000;

/** When a new quote expires, by the device's clock. */
function expiryOf(quote: ThorchainQuote, networkMode: NetworkMode): number {
  const relay = getSwapRelayUrl(networkMode);
  const end = Date.parse(quote.expires_at) - serviceClockOffset(relay);
  const isInDoubt = !isServiceTimeKnown(relay) && end <= Date.now();
  return isInDoubt ? Date.now() + TRUSTED_MS : end;
}
/** Compares the time instead of using a timer, since timers stop while another screen covers this one. */
const isPast = (end: number | undefined): boolean => !((end ?? 0) > Date.now());

type QuoteParams = {
  networkMode: NetworkMode;
  signer: SwapRequestSigner | undefined;
  pair: ThorchainPairOption | undefined;
  kind: ThorchainKind;
  /** In base units. */
  amount: string | undefined;
  /** Called if the relay has disabled the pair. */
  onDisabled: () => void;
};

/** The result of the last request. */
type QuoteState = {
  pairKey: string;
  /** Identifies the request. */
  key: string;
  /** Kept while the next one is being requested. */
  quote?: ThorchainQuote;
  /** When the quote expires, by the device's clock. */
  end?: number;
  /** The quote had already expired when it arrived, or when the request for the next one failed. */
  isStale?: boolean;
  error?: string;
  isDisabled?: boolean;
  /** When the last request failed. Undefined if a retry can't help. */
  failedAt?: number;
};

/**
 * Keeps the quote for the typed amount up to date. A new one is requested shortly after each change, and when the old
 * one expires.
 */
export function useThorchainQuotes(params: QuoteParams) {
  const { networkMode, signer, pair, kind, amount } = params;
  const canFetch = signer !== undefined && pair?.available === true && amount !== undefined;
  const { mutateAsync: requestQuote } = useThorchainQuote(networkMode);
  const [round, setRound] = useState(0);
  /** Increases with each retry. Unlike a new round, a retry doesn't count as loading. */
  const [attempts, setAttempts] = useState(0);
  const pairKey = JSON.stringify([networkMode, pair?.chain, pair?.token, kind]);
  const key = JSON.stringify([pairKey, amount, round]);

  const [last, setLast] = useState<QuoteState>();
  if (last && (last.pairKey !== pairKey || !canFetch)) setLast(undefined);
  const answer = last?.pairKey === pairKey && canFetch ? last : undefined;

  const fetchQuote = useEffectEvent(async (isWanted: () => boolean) => {
    const updateState = (news: Partial<QuoteState>) =>
      setLast((before) => ({
        pairKey,
        key,
        ...(before?.pairKey === pairKey && { quote: before.quote, end: before.end }),
        isStale: before?.isStale,
        ...news,
      }));
    try {
      const body = {
        kind,
        coin_chain: pair!.chain,
        amount_in: amount!,
        platform: swapClientPlatform,
      };
      const quote = await requestQuote({ signer: signer!, body });
      if (!isWanted()) return;
      // A quote for a different amount is useless.
      const isOurs = quote.amount_in === amount;
      if (!isOurs) return updateState({ failedAt: Date.now() });
      const end = expiryOf(quote, networkMode);
      const isStale = isPast(end);
      updateState({ quote, end, isStale, error: isStale ? QUOTE_EXPIRED_CODE : undefined });
    } catch (failure) {
      if (!isWanted()) return;
      if (thorchainErrorCode(failure) === ASSET_DISABLED_CODE) {
        updateState({ quote: undefined, isDisabled: true });
        params.onDisabled();
        return;
      }
      const held = last?.quote?.amount_in === amount ? last?.quote : undefined;
      const isStale = held !== undefined && isPast(last?.end);
      const error = isStale ? QUOTE_EXPIRED_CODE : mapThorchainQuoteError(failure);
      // If the amount is the reason, a retry can't help. The user has to change it.
      const failedAt = isThorchainQuoteRangeError(error) ? undefined : Date.now();
      updateState({ quote: held, isStale, error, failedAt });
    }
  });
  // The first quote is requested immediately. After that, the user may still be typing.
  const delay = answer ? DEBOUNCE_MS : 0;
  const scheduleFetch = useEffectEvent((run: () => void) => setTimeout(run, delay));
  useEffect(() => {
    if (!canFetch) return undefined;
    let isWanted = true;
    const timer = scheduleFetch(() => void fetchQuote(() => isWanted));
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [canFetch, key, signer, attempts]);
  useRetryWhileShown(answer?.key === key ? answer.failedAt : undefined, () =>
    setAttempts(attempts + 1),
  );

  const quote = answer?.quote?.amount_in === amount ? answer?.quote : undefined;
  const end = quote && answer?.end;
  const refetch = useEffectEvent(() => setRound(round + 1));
  useEffect(() => {
    if (!end) return undefined;
    // If a relay's quotes have already expired when they arrive, pause before requesting the next one.
    const wait = isPast(end) ? TRUSTED_MS : Math.max(MIN_LIFETIME_MS, end - Date.now());
    const timer = setTimeout(() => refetch(), wait);
    return () => clearTimeout(timer);
  }, [end, quote?.quote_id]);

  const isLoading = canFetch && answer?.key !== key;
  const isOfThisRound = answer?.key === key;
  return {
    /** For the amount in the field. It may have expired. */
    quote,
    hasExpired: () => isPast(end),
    isFresh: quote !== undefined && isOfThisRound && !answer?.isStale,
    isLoading,
    error: isLoading ? undefined : answer?.error,
    isDisabled: answer?.isDisabled ?? false,
    /** Discards the quote, and immediately requests a new one. */
    drop: () => {
      setLast(undefined);
      setRound(round + 1);
    },
    markDisabled: () => setLast({ pairKey, key, isDisabled: true }),
  };
}
