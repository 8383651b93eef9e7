import { CommonActions, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect, useEffectEvent, useId } from "react";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { isTimeoutError } from "@/base/failures/timeout";
import { useTranslation } from "@/i18n/useTranslation";
import { getFailureReasonKey } from "./failureReason";
import type { PaymentSentParams } from "./paymentSent";
import { useSendProgressStore } from "./useSendProgressStore";
import { useSendStages } from "./useSendStages";

/** The sequence that the page shows. */
type Payment = {
  apiState: TaskExecutionState;
  currentStep: number;
  error: unknown;
  /** The payment may have been made all the same. */
  isOutcomeOpen: boolean;
};

type Options = {
  /** Has a txid or a time once the payment has gone through. */
  receipt: PaymentSentParams;
  /** Why the payment has failed, for failures that the page knows no words for. */
  reason?: string;
  onRetry: () => void;
  onLeave: () => void;
};

/**
 * Shows a payment on the progress page, which lies over the screen that runs it. That screen must stay live
 * (`staysLive` in its route). Call `open` right before the sequence begins, on another try too.
 */
export function useProgressPage(payment: Payment, { receipt, reason, onRetry, onLeave }: Options) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const { name, params } = useRoute();
  const stages = useSendStages();
  // A screen above or below may run a payment, too: neither touches what the page shows of the other's.
  const owner = useId();
  const { open: show, patch, clear } = useSendProgressStore.getState();
  const isOwn = () => useSendProgressStore.getState().session?.owner === owner;

  const failureTexts = () => {
    const { error, currentStep, isOutcomeOpen } = payment;
    const reasonKey = getFailureReasonKey(error);
    const stage = stages[Math.min(currentStep, stages.length - 1)]?.label;
    return {
      errorText: t(
        isOutcomeOpen
          ? "send.transactionStillUnderProcessing"
          : "transactionSummary.transactionFailed",
      ),
      errorSubText: isTimeoutError(error)
        ? t("sendProgress.networkTimeout")
        : t("sendProgress.failedAtStage", { stage }),
      errorReason: reasonKey ? t(reasonKey) : reason,
    };
  };

  // Without dependencies: whatever changed here shows there.
  useEffect(() => {
    if (!isOwn()) return;
    const isIdle = payment.apiState === TaskExecutionState.IDLE;
    patch({
      stages,
      currentStep: payment.currentStep,
      status: isIdle ? TaskExecutionState.PENDING : payment.apiState,
      receipt: receipt.txId || receipt.timestamp ? receipt : null,
      onRetry,
      onLeave,
      ...(payment.apiState === TaskExecutionState.ERROR && failureTexts()),
    });
  });

  // The page shows nothing without the screen that runs the payment, and the next payment needs a new one.
  const leave = useEffectEvent(() => isOwn() && clear());
  useEffect(() => () => void leave(), []);

  const open = () => {
    const isRetry = isOwn();
    show({
      owner,
      stages,
      currentStep: 0,
      status: TaskExecutionState.PENDING,
      subtitle: t("sendProgress.keepAppOpen"),
      returnTo: receipt.returnTo,
      receipt: null,
      onRetry,
      onLeave,
    });
    if (!isRetry) navigation.navigate("sendProgress");
  };
  /** Back to the screen that runs the payment. */
  const close = () => {
    if (!isOwn()) return;
    clear();
    navigation.dispatch(CommonActions.navigate({ name, params, pop: true }));
  };
  return { open, close };
}
