// A recorder writes a payment down before it is sent, so that an order is paid at most once, also after a crash. It
// hears of every transaction what became of it, and the run ends only after the recorder has noted that.
import type { SignedTransaction } from "../node/dazTransaction";

/**
 * - submitted: the node has it
 * - unknown: it may be on its way; the same bytes can be sent again without harm
 * - never sent: it undoes only what was written for this very transaction
 */
export type Outcome = "submitted" | "unknown" | "never sent";

/** What a payment costs its payer: the network fee in KELV, or a sponsor's price in the token that is paid. */
export type PaidFee = { subUnits: string; isInToken: boolean };

/** What is known of a payment once it is signed. The bytes can be sent again as they are. */
export type SignedPayment = SignedTransaction & { fee?: PaidFee };

export type PaymentRecorder = {
  /** Before these bytes are sent for the first time. What it throws stops the run: "never sent". */
  save: (signed: SignedPayment) => unknown;
  /**
   * Before each further send of bytes whose outcome is unknown; no check is asked again then. False or a failure: the
   * node is only asked whether it has the transaction.
   */
  mayResend?: (signed: SignedPayment) => boolean | Promise<boolean>;
  /** A failure doesn't change what has become of the payment. */
  settle: (txid: string, outcome: Outcome) => unknown;
};

/** The same for a legacy account, whose transfer is one call, has no txid before its answer and is never sent again. */
export type LegacyRecorder = {
  save: () => unknown;
  /** Has a txid when it was submitted. */
  settle: (txid: string | undefined, outcome: Outcome) => unknown;
};

/**
 * May refuse a payment, by throwing, before the next call to the node. None is asked when bytes are sent again. A
 * legacy account's transfer has one call, and all three come before it.
 */
export type PaymentChecks<Params> = {
  onBeforeMake?: (params: Params) => unknown;
  onBeforeSign?: (params: Params) => unknown;
  onBeforeSend?: (params: Params) => unknown;
};
