// A recorder saves a payment before it's sent, so that an order is never paid twice, even after a crash. It's told the
// outcome of every transaction, and the run ends only after the recorder has saved that, too.
import type { SignedTransaction } from "../node/dazTransaction";

/**
 * - submitted: the node has the transaction
 * - unknown: it may have been sent. It's safe to send the same bytes again.
 * - never sent: the recorder can undo what it saved, but only for this transaction
 */
export type Outcome = "submitted" | "unknown" | "never sent";

/** What the payer is charged: the network fee in KELV, or a sponsor's price in the token being paid. */
export type PaidFee = { subUnits: string; isInToken: boolean };

/** A signed payment. `signedTransactionData` can be sent more than once without paying twice. */
export type SignedPayment = SignedTransaction & { fee?: PaidFee };

export type PaymentRecorder = {
  /**
   * Called before the transaction is sent for the first time. If this throws, nothing is sent, and the outcome is
   * "never sent".
   */
  save: (signed: SignedPayment) => unknown;
  /**
   * Called each time before a transaction with an unknown outcome is sent again. No other checks run then. If this
   * returns false or throws, nothing is sent, and the node is only asked whether it has the transaction.
   */
  mayResend?: (signed: SignedPayment) => boolean | Promise<boolean>;
  /**
   * Called with a transaction's outcome, sometimes more than once. Errors are only logged, since they don't change what
   * happened to the payment.
   */
  settle: (txid: string, outcome: Outcome) => unknown;
};

/**
 * The same for a legacy account, which pays with a single call, learns the txid only from the response, and never sends
 * a payment again.
 */
export type LegacyRecorder = {
  save: () => unknown;
  /** `txid` is set if the outcome is "submitted". */
  settle: (txid: string | undefined, outcome: Outcome) => unknown;
};

/**
 * Each of these can throw to stop a payment before the next call to the node. None of them is called when a transaction
 * is sent again. A legacy account pays with a single call, and all three run before it.
 */
export type PaymentChecks<Params> = {
  onBeforeMake?: (params: Params) => unknown;
  onBeforeSign?: (params: Params) => unknown;
  onBeforeSend?: (params: Params) => unknown;
};
