import { useRef, useState } from "react";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { messageOf } from "@/base/errors/messageOf";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { queryClient } from "@/base/query/queryClient";
import type { Translate } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { accountNetworkMode, isDAZAccount, type UserAccount } from "@/user/accounts/account";
import type {
  LegacyRecorder,
  PaidFee,
  PaymentChecks,
  PaymentRecorder,
  SignedPayment,
} from "../recorder";
import { AlreadyPaidError } from "../makeSignSend";
import {
  SilentError,
  type FailureView,
  type PaymentPlugin,
  type PaymentFailure,
  type PaymentMoment,
  type PaymentTerms,
  type SummaryProblem,
} from "./plugin";
import { PluginNotice } from "./PluginNotice";
import { showPaymentFailure } from "./paymentFailureToast";
import type { PaymentOrder } from "./orderPlugin";
import type { PaymentSentParams } from "./paymentSent";
import { usePaymentExit } from "./usePaymentExit";
import { useProgressPage } from "./useProgressPage";

const { IDLE, PENDING, SUCCESS, ERROR } = TaskExecutionState;
const SENDING = 2;
/** Gives the node time to update balances and history. */
const REFRESH_DELAY_MS = 3000;

type SentPayment = {
  sendResult: { txHash: string; timestamp: number | string };
  /** The fee may be from an earlier attempt. */
  signed?: { fee?: PaidFee };
};
type Recorder = PaymentRecorder & LegacyRecorder;

/** The common interface of the hooks that pay: in KELV, in tokens, and in KELV from a legacy account. */
type UseSequence<Request> = (
  callbacks: PaymentChecks<Request> & {
    recorder?: Recorder;
    onSuccess: (sent: SentPayment) => void;
    onError: (error: Error, isOutcomeUnknown: boolean) => void;
  },
) => {
  trigger: (request: Request) => void;
  /** Whether `trigger` would first resend or look up an earlier transaction that may have gone through. */
  hasUnknownOutcome: (request: Request) => Promise<boolean>;
  reset: () => void;
  apiState: TaskExecutionState;
  currentStep: number;
  data?: SentPayment;
};

type Props<Request> = {
  account: UserAccount;
  /** The terms that the summary was opened with. */
  opened: PaymentTerms;
  order: PaymentOrder | undefined;
  plugin: PaymentPlugin;
  useSequence: UseSequence<Request>;
  requestOf: (terms: PaymentTerms) => Request;
  /** What the result page shows for these terms, such as amount and fee. */
  receiptOf: (terms: PaymentTerms) => Partial<PaymentSentParams>;
  /** The toast about a failure, for users who have left the progress page. */
  toastOf: (error: unknown) => { title: string; reason?: string };
  /** If the toast has a `reason`, also shows it to users who are still on the progress page. */
  toastsAlways?: boolean;
};

type ShownFailure = PaymentFailure & { text?: string; canRetry?: boolean };

const withPaidFee = (terms: PaymentTerms, signed: SentPayment["signed"]): PaymentTerms => ({
  ...terms,
  fee: signed?.fee ?? terms.fee,
});

function defaultFailureView(
  t: Translate,
  { error, rejectionMoment, isOutcomeUnknown }: PaymentFailure,
  isLegacy: boolean,
): FailureView {
  if (error instanceof SilentError) return { at: "summary" };
  if (rejectionMoment) {
    return { at: "summary", text: messageOf(error) || t("wallet:paymentSend.orderUnavailable") };
  }
  // A legacy account can't safely retry a payment that may have gone through.
  return { at: isLegacy && isOutcomeUnknown ? "result" : "progress" };
}

/**
 * Takes every payment on the main chain from its summary to its result. The screen must pass `page` to its
 * `PaymentSummaryPage`, and stay live while the progress page covers it (`staysLive` in its route).
 */
export function usePaymentRun<Request>({ account, plugin, useSequence, ...props }: Props<Request>) {
  const { t } = useTranslation();
  const isLegacy = !isDAZAccount(account);
  const attempts = useLatestOnly();
  /** True from the passcode on, until the user can start over. */
  const isPaying = useRef(false);
  const [isBeingChecked, setIsBeingChecked] = useState(false);
  /** Why the last attempt failed, for the summary. */
  const [summaryProblem, setSummaryProblem] = useState<SummaryProblem>();
  /** The failure that the progress page shows. */
  const [failure, setFailure] = useState<ShownFailure>();
  const [isModalOpen, setIsModalOpen] = useState(false);

  // From "Continue" on, the terms stay as the user saw them, even if balances or offers change. They're also kept in a
  // ref, since checks and recorders can't wait for the next render.
  const offered: PaymentTerms = { ...props.opened, ...plugin.terms };
  const agreedTerms = useRef(offered);
  const [shownTerms, setShownTerms] = useState<PaymentTerms>();
  const setAgreedTerms = (terms: PaymentTerms) => {
    agreedTerms.current = terms;
    setShownTerms(terms);
  };

  // Remembers what a check or the recorder threw, to tell it apart from the node's errors.
  const lastRejection = useRef<{ error: unknown; moment: PaymentMoment }>(undefined);
  const recordRejection = async (moment: PaymentMoment, callback: () => unknown) => {
    try {
      await callback();
    } catch (error) {
      lastRejection.current = { error, moment };
      throw error;
    }
  };
  const check = (moment: PaymentMoment) =>
    recordRejection(moment, () => plugin.checks?.[moment]?.(agreedTerms.current));
  const recorder = (isLegacy ? plugin.legacyRecorder : plugin.recorder) as Recorder | undefined;
  const save = (signed?: SignedPayment) =>
    recordRejection("send", () => recorder?.save(signed as SignedPayment));

  const { apiState, currentStep, data, ...sequence } = useSequence({
    onBeforeMake: () => check("make"),
    onBeforeSign: () => check("sign"),
    onBeforeSend: () => check("send"),
    recorder: recorder && { ...recorder, save },
    onSuccess: ({ sendResult, signed }) => {
      setTimeout(() => void queryClient.invalidateQueries(), REFRESH_DELAY_MS);
      plugin.onPaid?.({ ...sendResult, terms: withPaidFee(agreedTerms.current, signed) });
      const { txHash: txId, timestamp } = sendResult;
      // Other accounts have the progress page, which opens the result once it has shown every stage.
      if (isLegacy) exit.present({ txId, timestamp, status: SUCCESS });
    },
    onError: (error, isOutcomeUnknown) => {
      const rejectionMoment =
        lastRejection.current?.error === error ? lastRejection.current.moment : undefined;
      fail({ error, isOutcomeUnknown, rejectionMoment });
    },
  });
  const isIdle = apiState === IDLE && !isBeingChecked;
  const terms = (!isIdle && shownTerms) || offered;

  const receipt: PaymentSentParams = {
    fromAddress: account.shortAddress ?? "",
    toAddress: terms.recipient,
    timestamp: data?.sendResult.timestamp,
    txId: data?.sendResult.txHash,
    networkMode: accountNetworkMode(account),
    // Don't offer to save an address that was paid for an order or with a memo. A later payment without the order or
    // the memo couldn't be credited to anyone.
    recipientChainType: props.order || terms.memo ? undefined : "KELV",
    status: apiState,
    returnTo: { kind: "home", screen: "wallet" },
    ...props.receiptOf(withPaidFee(terms, data?.signed)),
    ...plugin.receipt,
  };
  const exit = usePaymentExit({
    plugin,
    receipt,
    isRunning: apiState === PENDING || isBeingChecked,
    isSending: apiState === PENDING && currentStep === SENDING,
  });

  const shown = {
    status: failure ? ERROR : apiState === SUCCESS ? SUCCESS : PENDING,
    failure,
    onRetry: failure?.canRetry === false ? undefined : () => void pay(),
    onLeave: () => {
      sequence.reset();
      exit.leave();
    },
  };
  const page = useProgressPage({
    ...shown,
    currentStep: isBeingChecked ? 0 : currentStep,
    receipt,
  });
  const progress = isLegacy
    ? { open: () => setIsModalOpen(true), close: () => setIsModalOpen(false) }
    : page;

  const backToSummary = (view: SummaryProblem, isOutcomeUnknown = false) => {
    // "Continue" stays disabled if the payment may have gone through.
    if (!isOutcomeUnknown) {
      isPaying.current = false;
      sequence.reset();
    }
    progress.close();
    setSummaryProblem(view);
  };
  const fail = (paymentFailure: PaymentFailure) => {
    const { error, rejectionMoment, isOutcomeUnknown } = paymentFailure;
    const { title, reason } = props.toastOf(error);
    if (exit.hasLeft()) {
      if (!isOutcomeUnknown) showPaymentFailure(title, reason);
      return;
    }
    if (error instanceof AlreadyPaidError) {
      const text = t("wallet:sendProgress.gaslessAlreadyExecuted");
      return backToSummary({ at: "summary", text, tone: "warning" });
    }
    const view =
      plugin.showFailure?.(paymentFailure) ?? defaultFailureView(t, paymentFailure, isLegacy);
    if (view.at === "result") return exit.present({ status: PENDING });
    if (view.at === "toast") {
      backToSummary({ at: "summary" }, isOutcomeUnknown);
      return showPaymentFailure(view.text, undefined, view.type);
    }
    // "Try Again" pays without asking for the passcode, so it must not be offered before the passcode was entered.
    const isEarly = rejectionMoment === "continue" || rejectionMoment === "confirm";
    if (view.at === "summary" || isEarly) {
      return backToSummary({ ...view, at: "summary" }, isOutcomeUnknown);
    }
    progress.open();
    setFailure({ ...paymentFailure, ...view });
    if (props.toastsAlways && reason && !isOutcomeUnknown) showPaymentFailure(title, reason);
  };

  /** Whether the plugin allows the payment to continue. */
  const runCheck = async (moment: PaymentMoment, isWanted: () => boolean): Promise<boolean> => {
    try {
      const fixed = await plugin.checks?.[moment]?.(agreedTerms.current);
      if (isWanted()) setAgreedTerms({ ...agreedTerms.current, ...fixed });
      return isWanted();
    } catch (error) {
      if (isWanted()) fail({ error, rejectionMoment: moment, isOutcomeUnknown: false });
      return false;
    }
  };
  const isStillChoosing = () => !isPaying.current && !exit.hasLeft();
  const runEarlyCheck = async (moment: PaymentMoment) => {
    setIsBeingChecked(true);
    const isAllowed = await runCheck(moment, isStillChoosing);
    if (!isPaying.current) setIsBeingChecked(false);
    return isAllowed;
  };
  const onBeforeContinue = async () => {
    if (!isStillChoosing()) return false;
    setSummaryProblem(undefined);
    if (isLegacy && plugin.recorder && !plugin.legacyRecorder) {
      setSummaryProblem({ at: "summary", text: t("wallet:paymentSend.legacyBlockMessage") });
      return false;
    }
    setAgreedTerms(offered);
    return runEarlyCheck("continue");
  };

  const pay = async () => {
    const isWanted = attempts.begin();
    if (exit.hasLeft()) return;
    isPaying.current = true;
    setFailure(undefined);
    setIsBeingChecked(true);
    if (plugin.checksBehindProgress) progress.open();
    // If a transaction may have been sent already, it's only sent again. That isn't a new payment, so it needs no
    // check, unless the check still has to set the fee.
    const isOutcomeUnknown =
      agreedTerms.current.fee !== "unknown" &&
      (await sequence.hasUnknownOutcome(props.requestOf(agreedTerms.current)).catch(() => false));
    const isAllowed = isOutcomeUnknown || (isWanted() && (await runCheck("verified", isWanted)));
    if (!isWanted()) return;
    setIsBeingChecked(false);
    if (!isAllowed) return;
    if (agreedTerms.current.fee === "unknown") {
      return fail({ error: new Error(), rejectionMoment: "verified", isOutcomeUnknown: false });
    }
    progress.open();
    sequence.trigger(props.requestOf(agreedTerms.current));
  };

  const recheck = async (retryCheck: () => unknown) => {
    try {
      await retryCheck();
      setSummaryProblem(undefined);
    } catch (error) {
      setSummaryProblem({ at: "summary", text: messageOf(error), recheck: retryCheck });
    }
  };

  return {
    /** For the summary's rows. The confirmation sheet uses `agreedTerms`. */
    terms,
    agreedTerms: shownTerms ?? offered,
    feeChoice: plugin.feeChoice?.(!isIdle),
    /** For legacy accounts, which have a modal instead of the progress page. */
    modal: { ...shown, isOpen: isModalOpen },
    page: {
      onPay: () => void pay(),
      onBack: plugin.onBack,
      canContinue: isIdle && !plugin.problem,
      isBlocked: plugin.isBlocked,
      isChecking: plugin.isChecking || isBeingChecked,
      onBeforeContinue,
      onBeforeConfirm: () => runEarlyCheck("confirm"),
      notice: <PluginNotice plugin={plugin} summaryProblem={summaryProblem} onRecheck={recheck} />,
    },
  };
}

export type PaymentRun = ReturnType<typeof usePaymentRun>;
