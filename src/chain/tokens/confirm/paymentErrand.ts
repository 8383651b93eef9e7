import type { SequenceCallbacks } from "../../payment/usePaymentSequence";
import type { NvtTransferRequest } from "../tokenPayment";

type Callbacks = SequenceCallbacks<NvtTransferRequest>;

/**
 * What a payment with a purpose of its own, an order or the funding of a card, adds to a plain one: its say before
 * each step, and its books. Its feature gives it to `TokenSummary`.
 */
export type PaymentErrand = Pick<
  Callbacks,
  "onBeforeMake" | "onBeforeSign" | "onBeforeSend" | "keeper"
> & {
  /** Why it can't be paid now; the user reads it and can't go on. */
  problem?: string;
  /** `check` may find it gone. */
  canRecheck?: boolean;
  /** While it is not known whether there is a problem. */
  isChecking?: boolean;
  /** When the user goes on to his last word: what he has read must not change by itself from here on. */
  onContinue?: () => void;
  /**
   * After the user's last word, before anything is made: what speaks against the payment. Not asked while an earlier
   * try may still be on its way, for that one is only sent again.
   */
  check?: () => Promise<string | undefined>;
  /** Once, when the payment has gone through, also after its screen has gone. */
  onPaid?: Callbacks["onSuccess"];
};
