// What an order adds to a payment in KELV or tokens: its terms, its say at each step, its books and its ways back. The
// feature that owns the order writes it; the screens that pay know no order. Choosing the fee and looking at the
// balances are plugins, too.
import type { ReactNode } from "react";
import type { LegacyRecorder, PaidFee, PaymentRecorder } from "../recorder";
import type { PaymentSentParams } from "./paymentSent";

export type PaymentTerms = {
  /** In sub-units of what is paid. */
  amount: string;
  recipient: string;
  /** As text. */
  memo?: string;
  /** While it is unknown the summary shows a dash, and nothing is paid before a check has fixed it. */
  fee: PaidFee | "unknown";
  /** Ties what was made and signed to the order: another key is another payment. The node doesn't learn it. */
  bindingKey?: string;
};

/** What a check may still settle. The rest stands as the user has read it. */
type TermsUpdate = Partial<Pick<PaymentTerms, "fee" | "bindingKey">>;

/**
 * May stop the payment by throwing: then nothing is sent, and the user reads the message. It gets the terms to which
 * the user says yes.
 */
type PaymentCheck = (terms: PaymentTerms) => TermsUpdate | void | Promise<TermsUpdate | void>;

/** Stops a payment without a word, where the user knows why: he has answered a question with no, say. */
export class SilentError extends Error {}

/**
 * When a plugin is asked:
 * - continue: before the sheet that asks for the last word
 * - confirm: between that sheet and the passcode
 * - verified: after the passcode, and again at "Try Again"
 * - make, sign, send: before each of these calls to the node
 *
 * Nobody is asked again before a transaction that may be on its way is sent once more; the recorder is.
 */
export const PAYMENT_MOMENTS = ["continue", "confirm", "verified", "make", "sign", "send"] as const;
export type PaymentMoment = (typeof PAYMENT_MOMENTS)[number];

export type PaymentFailure = {
  error: unknown;
  /** Where a check of the plugin or its recorder said no. Else the node or the network failed. */
  refusedAt?: PaymentMoment;
  /** The payment may be on its way. */
  isOutcomeUnknown: boolean;
};

/**
 * Where a failure shows. By itself a refusal shows on the summary and any other failure on the progress page, with
 * "Try Again".
 * - summary, toast: the progress page goes, and the user can press "Continue" again unless he may have paid. Without a
 *   text the summary says nothing.
 * - progress: only from "verified" on, for "Try Again" asks for no passcode
 * - result: "still under processing", with nothing below it but the way home
 */
export type FailureView =
  | SummaryProblem
  | { at: "toast"; text: string; type?: "error" | "warning" }
  | { at: "progress"; text?: string; canRetry?: boolean }
  | { at: "result" };
export type SummaryProblem = { at: "summary" } & Partial<Problem>;

/** Stands above the buttons of the summary. */
type Problem = {
  text: string;
  tone?: "error" | "warning";
  /** Looks again, and throws if it still speaks against the payment: "Retry" calls it. */
  recheck?: () => unknown;
};

export type PaymentPlugin = {
  /** In place of what the summary was opened with. */
  terms?: Partial<PaymentTerms>;
  checks?: Partial<Record<PaymentMoment, PaymentCheck>>;
  /** "verified" is asked with the progress page already up. */
  checksBehindProgress?: boolean;
  /** Writes the payment down before it is sent. A legacy account takes no order that has only `recorder`. */
  recorder?: PaymentRecorder;
  legacyRecorder?: LegacyRecorder;
  /** Once, when the payment has gone through, also after its screen has gone. */
  onPaid?: (paid: PaidPayment) => unknown;

  /** Above the buttons of the summary. */
  notice?: ReactNode;
  /** Among the summary's rows, above the fee. Once the user has agreed to the terms it rests. */
  feeChoice?: (isAgreed: boolean) => ReactNode;
  /** Why it can't be paid now: "Continue" rests. */
  problem?: Problem;
  /** "Continue" and the sheet's "Confirm" wait. */
  isBlocked?: boolean;
  /** The same, and they show that something is being found out. */
  isChecking?: boolean;

  showFailure?: (failure: PaymentFailure) => FailureView | undefined;
  /** In place of what the run knows; a txid of the order's own books, say. */
  receipt?: Partial<PaymentSentParams>;
  /**
   * The payment is over for the user, whatever the progress page still shows: he sees the result, or is led where
   * "Back to home" leads. Not while it runs.
   */
  end?: "result" | "leave";
  /** When the connection goes during the send, the progress page waits for the outcome. */
  staysWhenOffline?: boolean;
  /** In place of going back one screen, for the summary's "Back". */
  onBack?: () => void;
};

type PaidPayment = {
  txHash: string;
  timestamp: number | string;
  /** As sent. Its fee may be that of an earlier try. */
  terms: PaymentTerms;
};

/** Asks one after the other; each hears what those before have fixed. */
const runInOrder =
  (checks: readonly PaymentCheck[]): PaymentCheck =>
  async (terms) => {
    let fixed: TermsUpdate = {};
    for (const check of checks) fixed = { ...fixed, ...(await check({ ...terms, ...fixed })) };
    return fixed;
  };

/** Of what several say, the first counts. */
function mergeDefined<Part extends object>(parts: readonly (Part | undefined)[]): Part {
  const defined = [...parts]
    .reverse()
    .flatMap((part) => Object.entries(part ?? {}))
    .filter(([, value]) => value !== undefined && value !== false);
  return Object.fromEntries(defined) as Part;
}

/** One plugin out of several. Each is asked, in this order. */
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
        // One that fails must not cost another its books.
        Promise.resolve(paid)
          .then(onPaid)
          .catch((error: unknown) => console.error("[payment] made, but not noted:", error));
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
