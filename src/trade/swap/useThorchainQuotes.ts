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

/** So long a quote counts as good that the relay has just made, when only the device's clock calls it over. */
const TRUSTED_MS = 15_000;

/** Until when a quote that has just come can be taken, by the device's clock. */
function expiryOf(quote: ThorchainQuote, networkMode: NetworkMode): number {
  const relay = getSwapRelayUrl(networkMode);
  const end = Date.parse(quote.expires_at) - serviceClockOffset(relay);
  const isInDoubt = !isServiceTimeKnown(relay) && end <= Date.now();
  return isInDoubt ? Date.now() + TRUSTED_MS : end;
}
/** By the clock: while a screen is covered, its timers stand still. */
const isPast = (end: number | undefined): boolean => !((end ?? 0) > Date.now());

type QuoteParams = {
  networkMode: NetworkMode;
  signer: SwapRequestSigner | undefined;
  pair: ThorchainPairOption | undefined;
  kind: ThorchainKind;
  /** In base units, as text. */
  amount: string | undefined;
  /** The relay has taken the pair out of service. */
  onDisabled: () => void;
};

/** What has come of the last question. */
type QuoteState = {
  pairKey: string;
  /** Of the question. */
  key: string;
  /** Held also while another one is asked for. */
  quote?: ThorchainQuote;
  /** Of the quote, by the device's clock. */
  end?: number;
  /** It had expired when it came, or when another was refused. */
  isStale?: boolean;
  error?: string;
  isDisabled?: boolean;
  /** There is no quote, and the amount is not the reason. */
  failedAt?: number;
};

/** Keeps a quote for what is typed: asked for a moment after each change, and again when it expires. */
export function useThorchainQuotes(params: QuoteParams) {
  const { networkMode, signer, pair, kind, amount } = params;
  const canFetch = signer !== undefined && pair?.available === true && amount !== undefined;
  const { mutateAsync: requestQuote } = useThorchainQuote(networkMode);
  const [round, setRound] = useState(0);
  /** Of the same round: until one succeeds, the form stays as it is. */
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
      // A quote for anything else is none.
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
      // Who is told that his amount is the reason types another one.
      const failedAt = isThorchainQuoteRangeError(error) ? undefined : Date.now();
      updateState({ quote: held, isStale, error, failedAt });
    }
  });
  // The first amount is asked for at once; after that the user is typing.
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
    // A relay whose quotes are over when they come is not asked without a pause.
    const wait = isPast(end) ? TRUSTED_MS : Math.max(MIN_LIFETIME_MS, end - Date.now());
    const timer = setTimeout(() => refetch(), wait);
    return () => clearTimeout(timer);
  }, [end, quote?.quote_id]);

  const isLoading = canFetch && answer?.key !== key;
  const isOfThisRound = answer?.key === key;
  return {
    /** For the amount in the field; it may have expired. */
    quote,
    hasExpired: () => isPast(end),
    isFresh: quote !== undefined && isOfThisRound && !answer?.isStale,
    isLoading,
    error: isLoading ? undefined : answer?.error,
    isDisabled: answer?.isDisabled ?? false,
    /** It was refused: another one is asked for at once. */
    drop: () => {
      setLast(undefined);
      setRound(round + 1);
    },
    markDisabled: () => setLast({ pairKey, key, isDisabled: true }),
  };
}
