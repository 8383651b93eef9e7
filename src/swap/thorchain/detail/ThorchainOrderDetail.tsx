import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { showToast } from "@/otherassets/send/showToast";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TradeSubmitFooter } from "@/ui/layout/TradeSubmitFooter";
import { useClosingTransition, useSwipeAfterAppear } from "@/ui/navigation/screenTransitions";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { summaryActionStyle } from "@/ui/summary/drawerStyle";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { useStateColors } from "@/ui/text/stateColors";
import { OrderFrame } from "../../progress/OrderFrame";
import { formatDurationSeconds } from "../../relay/expiry";
import { UNKNOWN_OUTCOME } from "../deposit/reportDeposit";
import { thorchainDisplayStatus, thorchainStatusLabelKey } from "../relay/thorchainOrder";
import { refreshThorchainQueries } from "../relay/thorchainQueryKeys";
import { ThorchainProgress } from "./ThorchainProgress";
import { type PartProps, ThorchainSummary } from "./ThorchainSummary";
import { useThorchainActions } from "./useThorchainActions";
import {
  type ThorchainOrderView,
  type ThorchainView,
  useThorchainOrderView,
} from "./useThorchainOrderView";

type Props = { orderId: string; view: ThorchainView };

/** A Thorchain order, which the user can pay, cancel, or track. */
export function ThorchainOrderDetail({ orderId, view: opened }: Props) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const transition = useClosingTransition(() => void refreshThorchainQueries());
  const { closing } = transition;
  const view = useThorchainOrderView(orderId, opened, transition);
  const { order, texts, query, isLoading, hasFailed, isProgress, isPending, offer } = view;
  const actions = useThorchainActions(view);
  useSwipeAfterAppear(isLoading);

  const title = t(
    isProgress
      ? "navigation:screenTitle.otherAssetsSwapStatus"
      : "navigation:screenTitle.transactionSummary",
  );
  useLayoutEffect(() => navigation.setOptions({ title }), [navigation, title]);

  const canContinue = offer === "pay" || offer === "resume";
  const confirmation = useConfirmation(view, canContinue);

  const shown = isLoading ? undefined : order;
  const reading = {
    data: shown,
    isError: hasFailed,
    // If the order is known, a request that failed before this page was opened isn't reported.
    errorUpdateCount: order ? 0 : query.errorUpdateCount,
    isFetching: query.isFetching && query.fetchStatus !== "paused",
    fetchStatus: query.fetchStatus,
    refetch: query.refetch,
  };
  if (!shown || !texts) {
    return (
      <OrderFrame query={reading} closing={closing}>
        {null}
      </OrderFrame>
    );
  }

  const parts: PartProps = { view, order: shown, texts };
  const canCancel = offer === "pay" || offer === "cancel";
  const canLeave = offer === "done" || offer === "goHome";
  return (
    <>
      <OrderFrame
        query={reading}
        closing={closing}
        footer={
          (canContinue || canCancel) && (
            <>
              <Problem view={view} />
              <View style={styles.buttons}>
                {canCancel && (
                  <Button
                    color="ghost"
                    disabled={isPending}
                    onPress={() => void actions.askToCancel()}
                    style={summaryActionStyle.button}
                  >
                    {t(view.isCancelling ? "common:loading" : "common:cancel")}
                  </Button>
                )}
                {canContinue && (
                  <Button
                    disabled={view.isBlocked}
                    onPress={confirmation.ask}
                    style={summaryActionStyle.button}
                  >
                    {t("common:continue")}
                  </Button>
                )}
              </View>
            </>
          )
        }
        ownFooter={
          canLeave && (
            <TradeSubmitFooter
              label={t(offer === "done" ? "common:done" : "common:backToHome")}
              canSubmit
              isSubmitting={isPending}
              onPress={actions.leave}
              note={<Problem view={view} />}
            />
          )
        }
      >
        {isProgress ? <ThorchainProgress {...parts} /> : <ThorchainSummary {...parts} />}
        {offer === "nothing" && <Problem view={view} />}
      </OrderFrame>
      <ConfirmTransactionDrawer
        visible={confirmation.isAsking}
        onClose={confirmation.close}
        onConfirm={() => void actions.pay()}
        note={t("wallet:txSummary.irreversibleNote")}
        confirmDisabled={view.isBlocked}
        confirmPending={isPending}
      >
        <ConfirmationRows {...parts} />
      </ConfirmTransactionDrawer>
    </>
  );
}

/**
 * Opens and closes the payment's confirmation. If the order ends or is paid elsewhere in the meantime, the confirmation
 * closes by itself and a toast says why.
 */
function useConfirmation(
  { order, offer, isOutcomeUnknown }: ThorchainOrderView,
  canContinue: boolean,
) {
  const { t } = useTranslation();
  const [step, setStep] = useState<"closed" | "open" | "tooLate">("closed");
  if (step === "open" && !canContinue) setStep("tooLate");
  const showReason = useEffectEvent(() => {
    // The page already has a message for a payment with an unknown outcome.
    if (!order || isOutcomeUnknown) return;
    const status = offer === "cancel" ? "expired" : thorchainDisplayStatus(order);
    const key = thorchainStatusLabelKey(status);
    showToast("info", key ? t(key) : status);
  });
  useEffect(() => {
    if (step === "tooLate") showReason();
  }, [step]);
  return {
    isAsking: step === "open",
    ask: () => setStep("open"),
    close: () => setStep("closed"),
  };
}

function Problem({ view: { problem } }: { view: ThorchainOrderView }) {
  const { t } = useTranslation();
  if (!problem) return null;
  const text = t(problem.key, problem.values);
  // A payment that may still go through must not look like a failure.
  return problem.key === UNKNOWN_OUTCOME ? (
    <Text role="alert" accessibilityLiveRegion="polite" variant="body">
      {text}
    </Text>
  ) : (
    <FieldMessage>{text}</FieldMessage>
  );
}

function ConfirmationRows({ view, texts }: PartProps) {
  const { t } = useTranslation();
  const { success } = useStateColors();
  return (
    <>
      {texts.isGasless ? (
        <SummaryRow label={t("otherAssets:swap.nvtGas.swapAmount")} value={texts.payText} />
      ) : (
        <SummaryRow emphasized label={t("wallet:txSummary.youPay")} value={texts.payText} />
      )}
      <SummaryRow
        label={t("wallet:txSummary.youReceive")}
        value={texts.receiveText}
        valueColor={success}
      />
      {texts.fee && <SummaryRow label={t("trade:form.transactionFee")} value={texts.fee} />}
      {texts.networkGas && (
        <SummaryRow label={t("otherAssets:swap.networkGas")} value={texts.networkGas} />
      )}
      {texts.total && (
        <SummaryRow
          emphasized
          label={t("otherAssets:swap.nvtGas.totalPayment")}
          value={texts.total}
        />
      )}
      <SummaryRow
        label={t("wallet:txSummary.expiresIn")}
        value={formatDurationSeconds(view.secondsLeft)}
      />
    </>
  );
}

const styles = StyleSheet.create({ buttons: { flexDirection: "row", gap: 12 } });
