// What has been found out about noted payments since the app was started, for the screens of their orders.
import { create } from "zustand";
import type { ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import { buyNoteKey, isSamePayment, type BuyPaymentNote } from "./useBuyPaymentNoteStore";

export type PaymentFinding = {
  /** The chain or the relay has it. */
  hasArrived: boolean;
  /** Opens the screen that goes on with it. */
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

/** Nothing for a payment that nobody has looked at yet. */
export function findingOf(
  findings: Findings,
  networkMode: string,
  orderId: number,
  note: BuyPaymentNote,
): PaymentFinding | undefined {
  const found = findings[buyNoteKey(networkMode, orderId)];
  return found && isSamePayment(found.note, note) ? found : undefined;
}
