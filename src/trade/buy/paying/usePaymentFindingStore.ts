// What the wallet has learned since startup about payments that have a note. Their orders' screens show it.
import { create } from "zustand";
import type { ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import { buyNoteKey, isSamePayment, type BuyPaymentNote } from "./useBuyPaymentNoteStore";

export type PaymentFinding = {
  /** The payment has reached the chain or the relay. */
  hasArrived: boolean;
  /** Opens the confirm screen to resume the payment. */
  summary?: OtherAssetsSendSummaryParams;
};

type Findings = ByName<PaymentFinding & { note: BuyPaymentNote }>;

export const usePaymentFindingStore = create<Findings>()(() => ({}));

export const saveFinding = (
  networkMode: string,
  orderId: number,
  note: BuyPaymentNote,
  finding: PaymentFinding | undefined,
): void =>
  usePaymentFindingStore.setState({
    [buyNoteKey(networkMode, orderId)]: { hasArrived: false, ...finding, note },
  });

/** Undefined if this payment hasn't been checked yet. */
export function findingOf(
  findings: Findings,
  networkMode: string,
  orderId: number,
  note: BuyPaymentNote,
): PaymentFinding | undefined {
  const found = findings[buyNoteKey(networkMode, orderId)];
  return found && isSamePayment(found.note, note) ? found : undefined;
}
