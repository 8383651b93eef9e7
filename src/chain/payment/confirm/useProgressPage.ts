import { CommonActions, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect, useEffectEvent, useId } from "react";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { isConnectionError } from "@/base/errors/connectionErrors";
import { useTranslation } from "@/i18n/useTranslation";
import { getFailureReasonKey } from "./failureReason";
import type { PaymentSentParams } from "./paymentSent";
import { useSendProgressStore } from "./useSendProgressStore";
import { useSendStages } from "./useSendStages";

/** What the page shows. */
type Payment = {
  status: TaskExecutionState;
  currentStep: number;
  /** Known once `status` says so. */
  failure?: { error: unknown; isOutcomeUnknown: boolean; text?: string };
  /** Has a txid or a time once the payment has gone through. */
  receipt: PaymentSentParams;
  onRetry?: () => void;
  onLeave: () => void;
};

/**
 * Shows a payment on the progress page, which lies over the screen that runs it. That screen must stay live
 * (`staysLive` in its route). Call `open` right before the payment begins.
 */
export function useProgressPage({
  status,
  currentStep,
  failure,
  receipt,
  onRetry,
  onLeave,
}: Payment) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const { name, params } = useRoute();
  const stages = useSendStages();
  // A screen above or below may run a payment, too: neither touches what the page shows of the other's.
  const owner = useId();
  const { open: show, patch, clear } = useSendProgressStore.getState();
  const isOwn = () => useSendProgressStore.getState().session?.owner === owner;

  const failureTexts = ({ error, isOutcomeUnknown, text }: NonNullable<typeof failure>) => {
    const reasonKey = getFailureReasonKey(error);
    const stage = stages[Math.min(currentStep, stages.length - 1)]?.label;
    return {
      errorText: t(
        isOutcomeUnknown
          ? "send.transactionStillUnderProcessing"
          : "transactionSummary.transactionFailed",
      ),
      errorSubText: isConnectionError(error)
        ? t("sendProgress.networkTimeout")
        : // What may have gone through is not said to have stopped.
          onRetry && !isOutcomeUnknown
          ? t("sendProgress.failedAtStage", { stage })
          : undefined,
      errorReason: reasonKey ? t(reasonKey) : text,
    };
  };

  const shown = {
    stages,
    currentStep,
    status,
    returnTo: receipt.returnTo,
    receipt: receipt.txId || receipt.timestamp ? receipt : null,
    onRetry,
    onLeave,
    ...(failure && failureTexts(failure)),
  };
  // Without dependencies: whatever changed here shows there.
  useEffect(() => {
    if (isOwn()) patch(shown);
  });

  // The page shows nothing without the screen that runs the payment, and the next payment needs a new one.
  const leave = useEffectEvent(() => isOwn() && clear());
  useEffect(() => () => void leave(), []);

  const open = () => {
    if (isOwn()) return;
    const subtitle = t("sendProgress.keepAppOpen");
    show({ ...shown, owner, subtitle, currentStep: 0, status: TaskExecutionState.PENDING });
    navigation.navigate("sendProgress");
  };
  /** Back to the screen that runs the payment. */
  const close = () => {
    if (!isOwn()) return;
    clear();
    navigation.dispatch(CommonActions.navigate({ name, params, pop: true }));
  };
  return { open, close };
}
