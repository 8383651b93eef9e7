// What an order adds to a payment in KELV or tokens: its terms, checks at each step, a recorder, and where the user
// goes afterwards. Each plugin belongs to the feature that owns the order, so the payment screens know nothing about
// orders. The choice of the fee and the balance check are plugins, too.
import type { ReactNode } from "react";
import type { LegacyRecorder, PaidFee, PaymentRecorder } from "../recorder";
import type { PaymentSentParams } from "./paymentSent";

export type PaymentTerms = {
  /** In sub-units of the asset being paid. */
  amount: string;
  recipient: string;
  /** Plain text. */
  memo?: string;
  /** While it's unknown, the summary shows a dash. A check must set the fee before the payment can be made. */
  fee: PaidFee | "unknown";
  /**
   * Only for tokens. Ties the signed transaction to the order: if the key changes, a new transaction is made. Never
   * sent to the node.
   */
  bindingKey?: string;
};

/** What a check may still change. All other terms stay as the user saw them. */
type TermsUpdate = Partial<Pick<PaymentTerms, "fee" | "bindingKey">>;

/**
 * Can throw to stop the payment. Then nothing is sent, and the user sees the error's message. `terms` are the ones that
 * the user agrees to.
 */
type PaymentCheck = (terms: PaymentTerms) => TermsUpdate | void | Promise<TermsUpdate | void>;

/**
 * Stops a payment without a message, because the user already knows why. For example, they canceled after a warning.
 */
export class SilentError extends Error {}

/**
 * When a plugin's checks run:
 * - continue: before the confirmation sheet opens
 * - confirm: between that sheet and the passcode
 * - verified: after the passcode, and again after "Try Again"
 * - make, sign, send: before each of these calls to the node
 *
 * A transaction that may have been sent already is sent again without the checks from "verified" on. Only its recorder
 * is asked whether that's allowed. However, "verified" still runs if it has to set the fee.
 */
export const PAYMENT_MOMENTS = ["continue", "confirm", "verified", "make", "sign", "send"] as const;
export type PaymentMoment = (typeof PAYMENT_MOMENTS)[number];

export type PaymentFailure = {
  error: unknown;
  /**
   * The moment at which a check or the recorder stopped the payment. Undefined after any other failure, such as an
   * error from the node.
   */
  rejectionMoment?: PaymentMoment;
  /** The payment may have gone through anyway. */
  isOutcomeUnknown: boolean;
};

/**
 * Where a failure is shown. By default, that's the summary if a check or the recorder stopped the payment. Any other
 * failure is shown on the progress page, with "Try Again".
 * - summary, toast: closes the progress page. The user can press "Continue" again, unless the payment may have gone
 *   through. Without `text`, the summary shows no message.
 * - progress: only from "verified" on, since "Try Again" doesn't ask for the passcode
 * - result: opens the result page, which says that the payment is still being processed. The default if a payment from
 *   a legacy account may have gone through.
 */
export type FailureView =
  | SummaryProblem
  | { at: "toast"; text: string; type?: "error" | "warning" }
  | { at: "progress"; text?: string; canRetry?: boolean }
  | { at: "result" };
export type SummaryProblem = { at: "summary" } & Partial<Problem>;

/** Shown above the summary's buttons. */
type Problem = {
  text: string;
  tone?: "error" | "warning";
  /** Called by "Retry". Throws if the problem still exists. */
  recheck?: () => unknown;
};

export type PaymentPlugin = {
  /** Replaces the terms that the summary was opened with. */
  terms?: Partial<PaymentTerms>;
  checks?: Partial<Record<PaymentMoment, PaymentCheck>>;
  /** Opens the progress page before the "verified" check runs. */
  checksBehindProgress?: boolean;
  /**
   * Saves the payment before it's sent. Legacy accounts can't pay an order that has a `recorder` but no
   * `legacyRecorder`.
   */
  recorder?: PaymentRecorder;
  legacyRecorder?: LegacyRecorder;
  /** Called once the payment has gone through, even if its screen has been closed. */
  onPaid?: (paid: PaidPayment) => unknown;

  /** Shown above the summary's buttons. */
  notice?: ReactNode;
  /** Shown on the summary, above the fee. Must be disabled if `isAgreed`, since the fee can't change anymore. */
  feeChoice?: (isAgreed: boolean) => ReactNode;
  /** Why the payment can't be made right now. Disables "Continue". */
  problem?: Problem;
  /** Disables "Continue", and "Confirm" on the confirmation sheet. */
  isBlocked?: boolean;
  /** Disables the same buttons, and shows a spinner in them. */
  isChecking?: boolean;

  showFailure?: (failure: PaymentFailure) => FailureView | undefined;
  /** Overrides what the result page shows, for example with the txid that the order's recorder saved. */
  receipt?: Partial<PaymentSentParams>;
  /**
   * Ends the payment for the user, no matter what the progress page shows: "result" opens the result page, and "leave"
   * goes where "Back to home" leads. Takes effect once the payment is no longer running.
   */
  end?: "result" | "leave";
  /**
   * Keeps the progress page open if the connection is lost while the payment is being sent. Otherwise, the result page
   * opens.
   */
  staysWhenOffline?: boolean;
  /** Replaces what the summary's "Back" does, which is to go back one screen. */
  onBack?: () => void;
};

type PaidPayment = {
  txHash: string;
  timestamp: number | string;
  /** As sent. The fee may be from an earlier attempt. */
  terms: PaymentTerms;
};

/** Runs the checks one after another. Each gets the terms as changed by the ones before it. */
const runInOrder =
  (checks: readonly PaymentCheck[]): PaymentCheck =>
  async (terms) => {
    let fixed: TermsUpdate = {};
    for (const check of checks) fixed = { ...fixed, ...(await check({ ...terms, ...fixed })) };
    return fixed;
  };

/**
 * If several parts have the same field, the first one wins. False counts as missing, so that any plugin can set
 * `isBlocked`.
 */
function mergeDefined<Part extends object>(parts: readonly (Part | undefined)[]): Part {
  const defined = [...parts]
    .reverse()
    .flatMap((part) => Object.entries(part ?? {}))
    .filter(([, value]) => value !== undefined && value !== false);
  return Object.fromEntries(defined) as Part;
}

/**
 * Combines plugins into one. All of their checks and `onPaid` callbacks run. For anything else, the first plugin that
 * provides it wins.
 */
export function combinePlugins(...plugins: readonly PaymentPlugin[]): PaymentPlugin {
  return {
    ...mergeDefined(plugins),
    terms: mergeDefined(plugins.map(({ terms }) => terms)),
    receipt: mergeDefined(plugins.map(({ receipt }) => receipt)),
    checks: Object.fromEntries(
      PAYMENT_MOMENTS.map((moment) => [
        moment,
        runInOrder(plugins.flatMap(({ checks }) => checks?.[moment] ?? [])),
      ]),
    ),
    onPaid: (paid) => {
      for (const { onPaid } of plugins) {
        // If one callback fails, the others must still run, since they record the payment.
        Promise.resolve(paid)
          .then(onPaid)
          .catch((error: unknown) =>
            console.error("[payment] succeeded, but a callback failed:", error),
          );
      }
    },
    showFailure: (failure) => {
      for (const { showFailure } of plugins) {
        const view = showFailure?.(failure);
        if (view) return view;
      }
      return undefined;
    },
  };
}
