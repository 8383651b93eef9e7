import { useEffect } from "react";
import { useNow } from "@/base/async/useNow";
import { useNVTTransactionHistory } from "@/chain/tokens/tokenQueries";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { BrelApplyIntent } from "../client/answers";
import { brelMarkIntentFunded } from "../client/cardCalls";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { closeFunding } from "../funding/fundingKeeper";
import { fundingOf, fundingRow, isPayer, newestHistory } from "../funding/fundingState";

const TICK_MS = 5000;

type Options = {
  /** The one that is open. */
  intent: BrelApplyIntent | undefined;
  identifier: string;
  isFocused: boolean;
};

/** What the device itself knows of the deposit for a card. */
export function useApplyFunding({ intent, identifier, isFocused }: Options) {
  const funding = useBrelCardStore((state) => state.applyFunding);
  const payer = useCurrentAccount();
  const record = intent && funding?.intentId === intent.id ? funding : undefined;
  const query = useNVTTransactionHistory(
    identifier,
    isFocused && record !== undefined && !intent?.deposit_detected,
  );
  const history = newestHistory(query);

  const now = useNow(isFocused && record ? Infinity : 0, TICK_MS);
  const judge = (at: number, of = record) =>
    fundingOf({ record: of, history, isPayerCurrent: isPayer(of, payer), now: at });
  const state = judge(now);

  // The chain has it after all: the service is told what the lost answer kept from it.
  const arrived = record?.isOpen && fundingRow(record, history.rows) ? record : undefined;
  const { txid, intentId } = arrived ?? {};
  useEffect(() => {
    if (!txid || !intentId) return;
    closeFunding("applyFunding", txid);
    brelMarkIntentFunded("apply", intentId).catch(() => undefined);
  }, [txid, intentId]);

  return {
    ...state,
    txid: record?.txid,
    /** The same for a request that was just read, at this moment. */
    judgeNow: (id: string) => {
      const latest = useBrelCardStore.getState().applyFunding;
      return judge(Date.now(), latest?.intentId === id ? latest : undefined);
    },
  };
}

export type ApplyFunding = ReturnType<typeof useApplyFunding>;

/** What the user is shown of a request: that it goes on by itself, or a button. */
export function applyStage(
  intent: BrelApplyIntent | undefined,
  funding: Pick<ApplyFunding, "state" | "isLocked">,
): "processing" | "sent" | "maybeSent" | "apply" {
  if (!intent?.required_tovi) return "apply";
  if (intent.deposit_detected) return "processing";
  if (funding.state) return funding.isLocked ? "sent" : "maybeSent";
  return intent.funded_at ? "sent" : "apply";
}
