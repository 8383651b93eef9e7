import { useRef, useState } from "react";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { messageOf } from "@/base/failures/messageOf";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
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
import { AlreadyPaid } from "../makeSignSend";
import {
  SilentRefusal,
  type FailureView,
  type PaymentPlugin,
  type PaymentFailure,
  type PaymentMoment,
  type PaymentTerms,
  type Refusal,
} from "./plugin";
import { PluginNotice } from "./PluginNotice";
import { showPaymentFailure } from "./paymentFailureToast";
import type { PaymentOrder } from "./orderPlugin";
import type { PaymentSentParams } from "./paymentSent";
import { usePaymentEnd } from "./usePaymentEnd";
import { useProgressPage } from "./useProgressPage";

const { IDLE, PENDING, SUCCESS, ERROR } = TaskExecutionState;
const SENDING = 2;
/** Time for the node to take the payment into balances and history. */
const REFRESH_AFTER_MS = 3000;

type Sent = {
  sendResult: { txHash: string; timestamp: number | string };
  /** Its fee may be that of an earlier try. */
  signed?: { fee?: PaidFee };
};
type Recorder = PaymentRecorder & LegacyRecorder;

/** One face for all ways of paying: in KELV, in tokens, and in KELV from a legacy account. */
type UseSequence<Request> = (
  callbacks: PaymentChecks<Request> & {
    recorder?: Recorder;
    onSuccess: (sent: Sent) => void;
    onError: (error: Error, isOutcomeOpen: boolean) => void;
  },
) => {
  trigger: (request: Request) => void;
  /** The request would first of all send again, or look for, what may be on its way. */
  hasOpen: (request: Request) => Promise<boolean>;
  reset: () => void;
  apiState: TaskExecutionState;
  currentStep: number;
  data?: Sent;
};

type Props<Request> = {
  account: UserAccount;
  /** What the summary was opened with. */
  opened: PaymentTerms;
  order: PaymentOrder | undefined;
  plugin: PaymentPlugin;
  useSequence: UseSequence<Request>;
  requestOf: (terms: PaymentTerms) => Request;
  /** Amount and fee for the result. */
  receiptOf: (terms: PaymentTerms) => Partial<PaymentSentParams>;
  /** The toast for whoever has left the progress page. */
  toastOf: (error: unknown) => { title: string; reason?: string };
  /** Whoever is still there sees it, too, if it has a reason. */
  toastsAlways?: boolean;
};

type ShownFailure = PaymentFailure & { text?: string; canRetry?: boolean };

const asSent = (terms: PaymentTerms, signed: Sent["signed"]): PaymentTerms => ({
  ...terms,
  fee: signed?.fee ?? terms.fee,
});

function usualView(
  t: Translate,
  { error, refusedAt, isOutcomeOpen }: PaymentFailure,
  isLegacy: boolean,
): FailureView {
  if (error instanceof SilentRefusal) return { at: "summary" };
  if (refusedAt) {
    return { at: "summary", text: messageOf(error) || t("wallet:paymentSend.orderUnavailable") };
  }
  // A legacy account can't send the same again.
  return { at: isLegacy && isOutcomeOpen ? "result" : "progress" };
}

/**
 * The way of every payment on the main chain from its summary to its result. The screen gives `page` to its
 * `PaymentSummaryPage`, and stays live while the progress page lies over it (`staysLive` in its route).
 */
export function usePaymentRun<Request>({ account, plugin, useSequence, ...props }: Props<Request>) {
  const { t } = useTranslation();
  const isLegacy = !isDAZAccount(account);
  const attempts = useLatestOnly();
  /** From the passcode on, until the user may begin anew. */
  const isPaying = useRef(false);
  const [isBeingChecked, setIsBeingChecked] = useState(false);
  /** Why nothing was paid, on the summary. */
  const [refusal, setRefusal] = useState<Refusal>();
  /** What the progress page tells. */
  const [failure, setFailure] = useState<ShownFailure>();
  const [isModalOpen, setIsModalOpen] = useState(false);

  // From "Continue" on the terms stand as the user has read them, whatever becomes of balances and offers. Checks and
  // books can't wait for the next drawing to read them.
  const offered: PaymentTerms = { ...props.opened, ...plugin.terms };
  const agreedTerms = useRef(offered);
  const [shownWord, setShownWord] = useState<PaymentTerms>();
  const setWord = (terms: PaymentTerms) => {
    agreedTerms.current = terms;
    setShownWord(terms);
  };

  // What a check or a recorder throws on the way is a refusal, and no failure of the node.
  const refused = useRef<{ error: unknown; moment: PaymentMoment }>(undefined);
  const refusing = async (moment: PaymentMoment, say: () => unknown) => {
    try {
      await say();
    } catch (error) {
      refused.current = { error, moment };
      throw error;
    }
  };
  const check = (moment: PaymentMoment) =>
    refusing(moment, () => plugin.checks?.[moment]?.(agreedTerms.current));
  const recorder = (isLegacy ? plugin.legacyRecorder : plugin.recorder) as Recorder | undefined;
  const save = (signed?: SignedPayment) =>
    refusing("send", () => recorder?.save(signed as SignedPayment));

  const { apiState, currentStep, data, ...sequence } = useSequence({
    onBeforeMake: () => check("make"),
    onBeforeSign: () => check("sign"),
    onBeforeSend: () => check("send"),
    recorder: recorder && { ...recorder, save },
    onSuccess: ({ sendResult, signed }) => {
      setTimeout(() => void queryClient.invalidateQueries(), REFRESH_AFTER_MS);
      plugin.onPaid?.({ ...sendResult, terms: asSent(agreedTerms.current, signed) });
      const { txHash: txId, timestamp } = sendResult;
      // The progress page presents all others when it has shown every stage.
      if (isLegacy) end.present({ txId, timestamp, status: SUCCESS });
    },
    onError: (error, isOutcomeOpen) => {
      const refusedAt = refused.current?.error === error ? refused.current.moment : undefined;
      fail({ error, isOutcomeOpen, refusedAt });
    },
  });
  const isIdle = apiState === IDLE && !isBeingChecked;
  const terms = (!isIdle && shownWord) || offered;

  const receipt: PaymentSentParams = {
    fromAddress: account.shortAddress ?? "",
    toAddress: terms.recipient,
    timestamp: data?.sendResult.timestamp,
    txId: data?.sendResult.txHash,
    networkMode: accountNetworkMode(account),
    // Without its order or its memo a payment to such an address would be credited to nobody: it is no contact.
    recipientChainType: props.order || terms.memo ? undefined : "KELV",
    status: apiState,
    returnTo: { kind: "home", screen: "wallet" },
    ...props.receiptOf(asSent(terms, data?.signed)),
    ...plugin.receipt,
  };
  const end = usePaymentEnd({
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
      end.leave();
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

  const backToSummary = (view: Refusal, isOutcomeOpen = false) => {
    // As long as he may have paid, "Continue" rests.
    if (!isOutcomeOpen) {
      isPaying.current = false;
      sequence.reset();
    }
    progress.close();
    setRefusal(view);
  };
  const fail = (what: PaymentFailure) => {
    const { error, refusedAt, isOutcomeOpen } = what;
    const { title, reason } = props.toastOf(error);
    if (end.hasLeft()) {
      if (!isOutcomeOpen) showPaymentFailure(title, reason);
      return;
    }
    if (error instanceof AlreadyPaid) {
      const text = t("wallet:sendProgress.gaslessAlreadyExecuted");
      return backToSummary({ at: "summary", text, tone: "warning" });
    }
    const view = plugin.showFailure?.(what) ?? usualView(t, what, isLegacy);
    if (view.at === "result") return end.present({ status: PENDING });
    if (view.at === "toast") {
      backToSummary({ at: "summary" }, isOutcomeOpen);
      return showPaymentFailure(view.text, undefined, view.type);
    }
    // "Try Again" pays, so that there is no way to it before the passcode.
    const isEarly = refusedAt === "continue" || refusedAt === "confirm";
    if (view.at === "summary" || isEarly) {
      return backToSummary({ ...view, at: "summary" }, isOutcomeOpen);
    }
    progress.open();
    setFailure({ ...what, ...view });
    if (props.toastsAlways && reason && !isOutcomeOpen) showPaymentFailure(title, reason);
  };

  /** Whether the plugin lets the payment go on from here. */
  const ask = async (moment: PaymentMoment, isWanted: () => boolean): Promise<boolean> => {
    try {
      const fixed = await plugin.checks?.[moment]?.(agreedTerms.current);
      if (isWanted()) setWord({ ...agreedTerms.current, ...fixed });
      return isWanted();
    } catch (error) {
      if (isWanted()) fail({ error, refusedAt: moment, isOutcomeOpen: false });
      return false;
    }
  };
  const isChoosing = () => !isPaying.current && !end.hasLeft();
  const askEarly = async (moment: PaymentMoment) => {
    setIsBeingChecked(true);
    const mayGoOn = await ask(moment, isChoosing);
    if (!isPaying.current) setIsBeingChecked(false);
    return mayGoOn;
  };
  const onBeforeContinue = async () => {
    if (!isChoosing()) return false;
    setRefusal(undefined);
    if (isLegacy && plugin.recorder && !plugin.legacyRecorder) {
      setRefusal({ at: "summary", text: t("wallet:paymentSend.legacyBlockMessage") });
      return false;
    }
    setWord(offered);
    return askEarly("continue");
  };

  const pay = async () => {
    const isWanted = attempts.begin();
    if (end.hasLeft()) return;
    isPaying.current = true;
    setFailure(undefined);
    setIsBeingChecked(true);
    if (plugin.checksBehindProgress) progress.open();
    // What may be on its way is only sent again, and that is no new payment. A fee that is still unknown needs its check.
    const isOpen =
      agreedTerms.current.fee !== "unknown" &&
      (await sequence.hasOpen(props.requestOf(agreedTerms.current)).catch(() => false));
    const mayPay = isOpen || (isWanted() && (await ask("verified", isWanted)));
    if (!isWanted()) return;
    setIsBeingChecked(false);
    if (!mayPay) return;
    if (agreedTerms.current.fee === "unknown") {
      return fail({ error: new Error(), refusedAt: "verified", isOutcomeOpen: false });
    }
    progress.open();
    sequence.trigger(props.requestOf(agreedTerms.current));
  };

  const recheck = async (again: () => unknown) => {
    try {
      await again();
      setRefusal(undefined);
    } catch (error) {
      setRefusal({ at: "summary", text: messageOf(error), recheck: again });
    }
  };

  return {
    /** For the rows of the page; those of the sheet have `agreedTerms`. */
    terms,
    word: shownWord ?? offered,
    feeChoice: plugin.feeChoice?.(!isIdle),
    /** For the modal of a legacy account, which has no progress page. */
    modal: { ...shown, isOpen: isModalOpen },
    page: {
      onPay: () => void pay(),
      onBack: plugin.onBack,
      canContinue: isIdle && !plugin.problem,
      isHeld: plugin.isBlocked,
      isChecking: plugin.isChecking || isBeingChecked,
      onBeforeContinue,
      onBeforeConfirm: () => askEarly("confirm"),
      notice: <PluginNotice plugin={plugin} refusal={refusal} onRecheck={recheck} />,
    },
  };
}

export type PaymentRun = ReturnType<typeof usePaymentRun>;
