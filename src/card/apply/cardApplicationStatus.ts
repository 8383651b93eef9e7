// Whether the user may order a card now, by all that is known of those he has ordered. It promises: as long as one is
// under way he is asked for no second one, and for no second deposit.
import type { TextKey } from "@/i18n/keys";
import { isBrelApplication, type BrelApplyIntent, type BrelCardEntry } from "../client/cardSchemas";
import type { CardList } from "../client/cardList";
import type { BrelFundingRecord } from "../client/useBrelCardStore";
import { depositFor, fundingOf, type TokenHistory } from "../funding/fundingState";

/** How a deposit stands, as title and text. */
export const APPLY_NOTICES = {
  processing: ["card:apply.processingTitle", "card:apply.processingBody"],
  unclear: ["wallet:send.transactionStillUnderProcessing", "wallet:paymentSend.broadcastUnknown"],
  sent: ["card:apply.sentTitle", "card:apply.sentBody"],
  confirmed: ["card:apply.sentTitle", "card:apply.sentConfirmedBody"],
  unseen: ["card:apply.title", "own:cardUnseen"],
} as const satisfies Record<string, readonly [TextKey, TextKey]>;

export type CardApplicationStatus = { mayApply: boolean; notice?: keyof typeof APPLY_NOTICES };

type StatusInputs = {
  cards: CardList | undefined;
  /** Those that the user had in view when he began to ask for another one. */
  seen?: readonly BrelCardEntry[];
  /** Those that wait for their deposit; the first one is the open one. */
  requests: readonly BrelApplyIntent[] | undefined;
  /** The last deposit of this device, whichever request it was for. */
  record: BrelFundingRecord | undefined;
  /** Of the token in which it was paid. */
  history: TokenHistory;
  /** The history is that of the account that has paid. */
  isPayerCurrent: boolean;
  now: number;
};

const idOf = (entry: BrelCardEntry) => (isBrelApplication(entry) ? entry.application_id : entry.id);

export function cardApplicationStatus({
  cards,
  seen,
  requests,
  record,
  ...rest
}: StatusInputs): CardApplicationStatus {
  const request = requests?.[0];
  const lacks = cards?.lacks;
  if (request?.required_tovi) {
    if (request.deposit_detected) return { mayApply: false, notice: "processing" };
    const deposit = fundingOf({ record: depositFor(request, record), ...rest });
    if (deposit.isOutcomeUnknown) return { mayApply: false, notice: "unclear" };
    if (deposit.state) {
      const notice = deposit.state === "confirmed" ? "confirmed" : "sent";
      return { mayApply: !deposit.isLocked && !lacks, notice };
    }
    if (request.funded_at) return { mayApply: false, notice: "sent" };
  }
  // It may be the very one for which he asks.
  const known = seen && new Set(seen.map(idOf));
  if (known && cards?.entries.some((entry) => !known.has(idOf(entry)))) {
    return { mayApply: false, notice: "unseen" };
  }
  if (lacks) return { mayApply: false, notice: lacks === "a paid card" ? "processing" : undefined };
  return { mayApply: true };
}
