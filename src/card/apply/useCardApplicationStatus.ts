import { useEffect } from "react";
import { useNow } from "@/base/async/useNow";
import { useNVTTransactionHistory } from "@/chain/tokens/tokenQueries";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { brelMarkIntentFunded } from "../client/cardCalls";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { markFundingArrived } from "../funding/fundingRecorder";
import { depositFor, fundingRow, isPayer, newestHistory } from "../funding/fundingState";
import { cardApplicationStatus } from "./cardApplicationStatus";

const TICK_MS = 5000;

type StatusInputs = Pick<
  Parameters<typeof cardApplicationStatus>[0],
  "cards" | "requests" | "seen"
>;

/**
 * Whether the user may apply for a card. Decides what the panel shows, and is checked again when they press the button.
 */
export function useCardApplicationStatus({
  identifier,
  isFocused,
  ...known
}: StatusInputs & { identifier: string; isFocused: boolean }) {
  const saved = useBrelCardStore((state) => state.applyFunding);
  const payer = useCurrentAccount();
  const request = known.requests?.[0];
  const record = depositFor(request, saved);
  const query = useNVTTransactionHistory(
    identifier,
    isFocused && record !== undefined && !request?.deposit_detected,
  );
  const history = newestHistory(query);
  const now = useNow(isFocused && record ? Infinity : 0, TICK_MS);
  const statusFor = (what: StatusInputs, funding: typeof saved, time: number) =>
    cardApplicationStatus({
      ...what,
      record: funding,
      history,
      isPayerCurrent: isPayer(depositFor(what.requests?.[0], funding), payer),
      now: time,
    });

  // A deposit whose outcome was unknown, but which has reached the chain after all. The service hasn't been notified
  // yet.
  const arrived = record?.isOpen && fundingRow(record, history.rows) ? record : undefined;
  const { txid, intentId } = arrived ?? {};
  useEffect(() => {
    if (!txid || !intentId) return;
    markFundingArrived("applyFunding", txid);
    brelMarkIntentFunded("apply", intentId).catch(() => undefined);
  }, [txid, intentId]);

  return {
    ...statusFor(known, saved, now),
    txid: record?.txid,
    /** The status right now, for the given cards and intents. */
    checkNow: (read: StatusInputs) =>
      statusFor(read, useBrelCardStore.getState().applyFunding, Date.now()),
  };
}
