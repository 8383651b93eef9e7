import { useEffect, useEffectEvent, useState } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { isServiceTimeKnown, serviceClockOffset } from "@/base/http/serviceClock";
import { getSwapRelayUrl } from "@/otherassets/endpoints/addresses";
import type { SwapRequestSigner } from "@/swap/relay/requestSigning";
import type { ThorchainKind, ThorchainQuote } from "@/swap/thorchain/relay/thorchainClient";
import { swapClientPlatform } from "@/swap/thorchain/relay/thorchainCoins";
import { mapThorchainQuoteError, thorchainErrorCode } from "@/swap/thorchain/relay/thorchainErrors";
import { useThorchainQuote } from "@/swap/thorchain/relay/thorchainQueries";
import { useAskAgain } from "@/ui/parts/useAskAgain";
import { isThorchainQuoteRangeError } from "./priceImpact";
import type { ThorchainPairOption } from "./swapFormState";

const AFTER_CHANGE_MS = 200;
const LEAST_LIFE_MS = 1000;

export const ASSET_DISABLED_CODE = "asset_disabled";
export const QUOTE_EXPIRED_CODE = "quote_expired";

/** So long a quote counts as good that the relay has just made, when only the device's clock calls it over. */
const TRUSTED_MS = 15_000;

/** Until when a quote that has just come can be taken, by the device's clock. */
function endOf(quote: ThorchainQuote, networkMode: NetworkMode): number {
  const relay = getSwapRelayUrl(networkMode);
  const end = Date.parse(quote.expires_at) - serviceClockOffset(relay);
  const isInDoubt = !isServiceTimeKnown(relay) && end <= Date.now();
  return isInDoubt ? Date.now() + TRUSTED_MS : end;
}
/** By the clock: while a screen is covered, its timers stand still. */
const isPast = (end: number | undefined): boolean => !((end ?? 0) > Date.now());

type Question = {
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
type Answer = {
  place: string;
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
export function useThorchainQuotes(question: Question) {
  const { networkMode, signer, pair, kind, amount } = question;
  const canAsk = signer !== undefined && pair?.available === true && amount !== undefined;
  const { mutateAsync: requestQuote } = useThorchainQuote(networkMode);
  const [round, setRound] = useState(0);
  /** Of the same round: until one succeeds, the form stays as it is. */
  const [tries, setTries] = useState(0);
  const place = JSON.stringify([networkMode, pair?.chain, pair?.token, kind]);
  const key = JSON.stringify([place, amount, round]);

  const [last, setLast] = useState<Answer>();
  if (last && (last.place !== place || !canAsk)) setLast(undefined);
  const answer = last?.place === place && canAsk ? last : undefined;

  const ask = useEffectEvent(async (isWanted: () => boolean) => {
    const told = (news: Partial<Answer>) =>
      setLast((before) => ({
        place,
        key,
        ...(before?.place === place && { quote: before.quote, end: before.end }),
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
      if (!isOurs) return told({ failedAt: Date.now() });
      const end = endOf(quote, networkMode);
      const isStale = isPast(end);
      told({ quote, end, isStale, error: isStale ? QUOTE_EXPIRED_CODE : undefined });
    } catch (failure) {
      if (!isWanted()) return;
      if (thorchainErrorCode(failure) === ASSET_DISABLED_CODE) {
        told({ quote: undefined, isDisabled: true });
        question.onDisabled();
        return;
      }
      const held = last?.quote?.amount_in === amount ? last?.quote : undefined;
      const isStale = held !== undefined && isPast(last?.end);
      const error = isStale ? QUOTE_EXPIRED_CODE : mapThorchainQuoteError(failure);
      // Who is told that his amount is the reason types another one.
      const failedAt = isThorchainQuoteRangeError(error) ? undefined : Date.now();
      told({ quote: held, isStale, error, failedAt });
    }
  });
  // The first amount is asked for at once; after that the user is typing.
  const delay = answer ? AFTER_CHANGE_MS : 0;
  const startAsking = useEffectEvent((run: () => void) => setTimeout(run, delay));
  useEffect(() => {
    if (!canAsk) return undefined;
    let isWanted = true;
    const timer = startAsking(() => void ask(() => isWanted));
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [canAsk, key, signer, tries]);
  useAskAgain(answer?.key === key ? answer.failedAt : undefined, () => setTries(tries + 1));

  const quote = answer?.quote?.amount_in === amount ? answer?.quote : undefined;
  const end = quote && answer?.end;
  const askAgain = useEffectEvent(() => setRound(round + 1));
  useEffect(() => {
    if (!end) return undefined;
    // A relay whose quotes are over when they come is not asked without a pause.
    const wait = isPast(end) ? TRUSTED_MS : Math.max(LEAST_LIFE_MS, end - Date.now());
    const timer = setTimeout(() => askAgain(), wait);
    return () => clearTimeout(timer);
  }, [end, quote?.quote_id]);

  const isLoading = canAsk && answer?.key !== key;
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
    markDisabled: () => setLast({ place, key, isDisabled: true }),
  };
}
