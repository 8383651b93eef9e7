import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { chainInfoOf } from "../chains";
import type { SessionRequest } from "../kit/events";
import { fetchFee, type FeeResult } from "../request/fetchFee";
import { keyOfRequest } from "../request/keptRequest";
import { chainIdOf, type ParsedRequest } from "../request/parseRequest";
import { shortenText } from "../request/shownText";
import { maxFeeOf } from "../request/transaction";

const POLL_INTERVAL_MS = 10_000;

type Options = {
  address: string | undefined;
  kept: KeptTransfer | undefined;
  /** A press would sign it. */
  canSign: boolean;
  /** From the press on nothing is asked, and what stood there stays. */
  isPressed: boolean;
};

type RequestFee = {
  /** What a press signs. */
  toSign: ParsedRequest;
  /** In base units, or what to say in its place. */
  maxFee: bigint | string | undefined;
  /** Nothing may be signed yet. */
  isAwaited: boolean;
};

/** What a transaction can cost: as the DApp has named it, and the rest as the chain says. */
export function useRequestFee(
  request: SessionRequest,
  parsed: ParsedRequest,
  { address = "", kept, canSign, isPressed }: Options,
): RequestFee {
  const { t } = useTranslation();
  const terms = parsed.kind === "transaction" ? parsed.terms : undefined;
  const namedFee = terms && maxFeeOf(terms);
  /** The same bytes go out again. */
  const isKept = !!kept && !kept.isGivenUp;
  const isFeeUnknown = canSign && !!terms && namedFee === undefined && !isKept;
  const chainId = chainIdOf(request);
  const { data } = useQuery({
    // What takes the place of a kept one is asked for anew.
    queryKey: ["connect-fee", keyOfRequest(request), chainId, address, kept?.id],
    enabled: isFeeUnknown && !isPressed,
    // A failed try changes nothing on the card, and the card itself says when nobody can be reached.
    queryFn: ({ client, queryKey }): Promise<FeeResult | "unreachable"> =>
      fetchFee(terms!, chainInfoOf(chainId)!, address).catch(
        () => client.getQueryData<FeeResult>(queryKey) ?? "unreachable",
      ),
    refetchInterval: POLL_INTERVAL_MS,
    networkMode: "always",
    // A card that is opened again must not begin with an old price.
    gcTime: 0,
  });
  const [answer, setAnswer] = useState(data);
  if (!isPressed && answer !== data) setAnswer(data);

  if (canSign && isKept) return { toSign: parsed, maxFee: BigInt(kept.fee), isAwaited: false };
  if (parsed.kind !== "transaction" || !isFeeUnknown) {
    return { toSign: parsed, maxFee: namedFee, isAwaited: false };
  }
  if (typeof answer === "object" && "terms" in answer) {
    const toSign = { ...parsed, terms: answer.terms };
    return { toSign, maxFee: maxFeeOf(answer.terms), isAwaited: false };
  }
  const maxFee = !answer
    ? t("common:loading")
    : answer === "unreachable"
      ? t("common:networkUnstable")
      : shortenText(answer.problem);
  // A press looks after the kept one, whatever becomes of another in its place.
  return { toSign: parsed, maxFee, isAwaited: !kept };
}
