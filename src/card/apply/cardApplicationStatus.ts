// Whether the user may apply for a card now, given all that's known about earlier applications. This keeps them from
// accidentally applying or paying twice while an application is in progress.
import type { TextKey } from "@/i18n/keys";
import { isBrelApplication, type BrelApplyIntent, type BrelCardEntry } from "../client/cardSchemas";
import type { CardList } from "../client/cardList";
import type { BrelFundingRecord } from "../client/useBrelCardStore";
import { depositFor, fundingOf, type TokenHistory } from "../funding/fundingState";

/** The title and text of each notice. */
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
  /** The cards that were shown when the user started to apply for another one. */
  seen?: readonly BrelCardEntry[];
  /** The pending intents. If there are several, only the first one counts. */
  requests: readonly BrelApplyIntent[] | undefined;
  /** The last deposit from this device, whichever intent it was for. */
  record: BrelFundingRecord | undefined;
  /** The history of the token that the deposit was paid in. */
  history: TokenHistory;
  /** Whether the history belongs to the account that paid. */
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
  // A card that the user hasn't seen yet may be the very one that they're applying for.
  const known = seen && new Set(seen.map(idOf));
  if (known && cards?.entries.some((entry) => !known.has(idOf(entry)))) {
    return { mayApply: false, notice: "unseen" };
  }
  if (lacks) return { mayApply: false, notice: lacks === "a paid card" ? "processing" : undefined };
  return { mayApply: true };
}
