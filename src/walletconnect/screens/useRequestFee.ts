import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { chainPlaceOf } from "../chains";
import type { SessionRequest } from "../kit/events";
import { askFee, type FeeAnswer } from "../request/askFee";
import { keyOfRequest } from "../request/keptRequest";
import { chainIdOf, type RequestReading } from "../request/readRequest";
import { inShort } from "../request/shownText";
import { mostFeeOf } from "../request/transaction";

const ASK_AGAIN_MS = 10_000;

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
  toSign: RequestReading;
  /** In base units, or what to say in its place. */
  mostFee: bigint | string | undefined;
  /** Nothing may be signed yet. */
  isAwaited: boolean;
};

/** What a transaction can cost: as the DApp has named it, and the rest as the chain says. */
export function useRequestFee(
  request: SessionRequest,
  reading: RequestReading,
  { address = "", kept, canSign, isPressed }: Options,
): RequestFee {
  const { t } = useTranslation();
  const terms = reading.kind === "transaction" ? reading.terms : undefined;
  const named = terms && mostFeeOf(terms);
  /** The same bytes go out again. */
  const isKept = !!kept && !kept.isGivenUp;
  const isOpen = canSign && !!terms && named === undefined && !isKept;
  const chainId = chainIdOf(request);
  const { data } = useQuery({
    // What takes the place of a kept one is asked for anew.
    queryKey: ["connect-fee", keyOfRequest(request), chainId, address, kept?.id],
    enabled: isOpen && !isPressed,
    // A failed try changes nothing on the card, and the card itself says when nobody can be reached.
    queryFn: ({ client, queryKey }): Promise<FeeAnswer | "unreachable"> =>
      askFee(terms!, chainPlaceOf(chainId)!, address).catch(
        () => client.getQueryData<FeeAnswer>(queryKey) ?? "unreachable",
      ),
    refetchInterval: ASK_AGAIN_MS,
    networkMode: "always",
    // A card that is opened again must not begin with an old price.
    gcTime: 0,
  });
  const [answer, setAnswer] = useState(data);
  if (!isPressed && answer !== data) setAnswer(data);

  if (canSign && isKept) return { toSign: reading, mostFee: BigInt(kept.fee), isAwaited: false };
  if (reading.kind !== "transaction" || !isOpen) {
    return { toSign: reading, mostFee: named, isAwaited: false };
  }
  if (typeof answer === "object" && "terms" in answer) {
    const toSign = { ...reading, terms: answer.terms };
    return { toSign, mostFee: mostFeeOf(answer.terms), isAwaited: false };
  }
  const mostFee = !answer
    ? t("common:loading")
    : answer === "unreachable"
      ? t("common:networkUnstable")
      : inShort(answer.problem);
  // A press looks after the kept one, whatever becomes of another in its place.
  return { toSign: reading, mostFee, isAwaited: !kept };
}
