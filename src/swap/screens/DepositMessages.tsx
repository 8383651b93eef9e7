import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import {
  gaslessNativeSymbol,
  isSwapGaslessDontRetryError,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import type { DepositRun } from "../progress/useDepositRun";
import type { SwapProgress } from "../progress/useSwapProgress";

type Props = { progress: SwapProgress; run: DepositRun };

/** Shown above the buttons: what's blocking the payment, or how it's going. */
export function DepositMessages({ progress, run }: Props) {
  const { t } = useTranslation("otherAssets");
  const { order, mode, verdict, deposit, payment, gasless, isExpired, isUnpaid } = progress;
  const { execution, relayRun, failure, isRunning } = run;
  if (!order) return null;
  const token = order.token.toUpperCase();
  const live = (text: string) => (
    <Text role="alert" accessibilityLiveRegion="polite" variant="body">
      {text}
    </Text>
  );
  const isOutcomeUnknown = deposit.state === "unknown";
  const { problem } = verdict;

  const forwardText = (): ReactNode => {
    if (mode !== "forward") return null;
    if (progress.isTronWaiting)
      return <FieldMessage>{t("swap.waitingForPreviousTx")}</FieldMessage>;
    const { errorCode } = execution;
    const mayBeSent = isSwapGaslessDontRetryError(errorCode);
    if (gasless?.status === "approval_signature_required" && !mayBeSent) {
      return live(t("swap.gasless.approvalRecoveryHint"));
    }
    // An earlier submission got no response, and the relay may never have received it.
    const isUnclear =
      progress.pollOnly &&
      !execution.isPending &&
      !execution.isAccepted &&
      !execution.rejectionCode &&
      gasless?.status === "awaiting_signature";
    if (gasless?.status === "verifying_transaction" || mayBeSent || isUnclear) {
      return live(t("swap.gasless.pollUnknown"));
    }
    if (errorCode) {
      const values = { nativeSymbol: gaslessNativeSymbol(order.chain), token };
      return <FieldMessage>{t(swapGaslessErrorTranslationKey(errorCode), values)}</FieldMessage>;
    }
    const isInProgress =
      gasless?.status === "submitting" || execution.isPending || progress.pollOnly;
    if (!isInProgress) return null;
    return (
      <>
        {live(t("swap.gasless.submitting"))}
        {progress.isPreparingSubsidy && live(t("swap.gasless.preparingGasSubsidy"))}
      </>
    );
  };
  const relayText = () => {
    if (mode === "relay" && isRunning) return live(t("swap.gasless.submitting"));
    if (!relayRun.isOutcomeUnknown) return null;
    return live(
      t(
        relayRun.needsApproval
          ? "swap.gasless.approvalRecoveryHint"
          : "send.transferGaslessStatusUnknown",
      ),
    );
  };

  return (
    <>
      {isUnpaid && !isOutcomeUnknown && problem && (
        <FieldMessage>{t(problem.key, problem.values)}</FieldMessage>
      )}
      {isUnpaid &&
        !isOutcomeUnknown &&
        progress.isFeeLoading &&
        live(t("swap.info.retrievingGasFee"))}
      {forwardText()}
      {relayText()}
      {run.canCheckStatus
        ? live(t(payment.errorKey ?? "otherAssets:swap.nvtGas.errors.unknown"))
        : payment.errorKey && <FieldMessage>{t(payment.errorKey)}</FieldMessage>}
      {isUnpaid && failure && !isExpired ? (
        <View style={styles.failure}>
          <FieldMessage>{t("swap.autoSend.retryHint")}</FieldMessage>
          {failure.detail && (
            <Text variant="body" numberOfLines={3} style={styles.detail}>
              {failure.detail}
            </Text>
          )}
        </View>
      ) : (
        isUnpaid &&
        isExpired &&
        !isOutcomeUnknown && (
          <FieldMessage tone="warning">{t("swap.errors.orderExpired")}</FieldMessage>
        )
      )}
    </>
  );
}

const styles = StyleSheet.create({
  failure: { gap: 8 },
  detail: { fontSize: 12, lineHeight: 17 },
});
