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
  /** Set if `status` is ERROR. */
  failure?: { error: unknown; isOutcomeUnknown: boolean; text?: string };
  /** Has a txid or a timestamp once the payment has gone through. */
  receipt: PaymentSentParams;
  onRetry?: () => void;
  onLeave: () => void;
};

/**
 * Shows a payment on the progress page, which covers the screen that runs it. That screen must stay live (`staysLive`
 * in its route). Call `open` right before the payment starts.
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
  // Another screen on the stack may be running a payment, too. Each screen may only update the page for its own
  // payment.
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
        : // Don't say where the payment stopped if it may have gone through.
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
  // Runs after every render, so that the page shows every change.
  useEffect(() => {
    if (isOwn()) patch(shown);
  });

  // Once this screen is closed, nothing updates the page anymore, so it's cleared.
  const leave = useEffectEvent(() => isOwn() && clear());
  useEffect(() => () => void leave(), []);

  const open = () => {
    if (isOwn()) return;
    const subtitle = t("sendProgress.keepAppOpen");
    show({ ...shown, owner, subtitle, currentStep: 0, status: TaskExecutionState.PENDING });
    navigation.navigate("sendProgress");
  };
  /** Goes back to the screen that runs the payment. */
  const close = () => {
    if (!isOwn()) return;
    clear();
    navigation.dispatch(CommonActions.navigate(name, params, { pop: true }));
  };
  return { open, close };
}
