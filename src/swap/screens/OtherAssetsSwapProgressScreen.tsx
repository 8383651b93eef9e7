import { useRoute, type RouteProp } from "@react-navigation/native";
import { useState, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { useClosingTransition, useSwipeAfterAppear } from "@/ui/parts/screenTransitions";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { summaryActionStyle } from "@/ui/summary/drawerStyle";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryDualHero } from "@/ui/summary/SummaryDualHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { depositFeeText } from "../form/useSwapGasPrecondition";
import {
  gaslessNativeSymbol,
  isSwapGaslessDontRetryError,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import { useCancelSwap } from "../progress/useCancelSwap";
import { useDepositRoad, type DepositRoad } from "../progress/useDepositRoad";
import { useSwapProgress, type SwapProgress } from "../progress/useSwapProgress";
import {
  formatSwapSmallestUnitAmount,
  formatSwapSmallestUnitAmountWithSymbol,
  NO_AMOUNT,
} from "../relay/amounts";
import { formatDurationSeconds } from "../relay/expiry";
import { isSwapStageSettled } from "../relay/order";
import { getSwapRiskFeeDisplay, riskFeeNotice, riskFeeScheduleRows } from "../relay/riskFee";
import { isOrderOutOfReach, OrderFrame } from "../progress/OrderFrame";
import { OrderPartiesCard } from "./OrderPartiesCard";
import { RiskFeeRows } from "./RiskFeeRows";
import { RiskFeeScheduleModal, RiskFundsNoticeModal } from "./RiskModals";
import { StageList } from "./StageList";
import { useLeaveOrder } from "./useLeaveOrder";
import type { SwapRoutes } from "./routes";

/** What the deposit's network fee is; nothing while somebody still finds it out. */
function feeTextOf(progress: SwapProgress, { nativeFee }: DepositRoad): string | undefined {
  const { order, mode, payment, sides, gaslessAmounts, coinFee, wallet, isFeeLoading } = progress;
  if (!order) return NO_AMOUNT;
  if (mode === "token") {
    if (!payment.gasless) return `${progress.kelvFee ?? GAS_FEE_DEFAULT} KELV`;
    const symbol = payment.token?.symbol ?? "TOVI";
    const decimals = payment.decimals ?? sides.token.decimals;
    return formatSwapSmallestUnitAmountWithSymbol(payment.fee, decimals, symbol, "progress");
  }
  if (mode === "native") {
    const fee = nativeFee ?? coinFee.fee;
    const text = wallet.chain && depositFeeText(fee, wallet.chain);
    return text ?? (isFeeLoading ? undefined : NO_AMOUNT);
  }
  const { fee, decimals } = gaslessAmounts ?? {};
  if (fee === undefined && isFeeLoading) return undefined;
  const { symbol } = sides.stablecoin;
  return formatSwapSmallestUnitAmountWithSymbol(fee, decimals, symbol, "progress");
}

/** All that the user agrees to when he confirms. */
const termsOf = ({ order, gaslessAmounts }: SwapProgress): string =>
  JSON.stringify([
    order?.amount_in,
    order?.amount_out,
    order?.deposit_address,
    order?.recipient_address,
    order?.risk_fee?.amount,
    gaslessAmounts?.total,
  ]);

/** An order that waits for its deposit: what it costs and brings, and the way to pay it. */
export function OtherAssetsSwapProgressScreen() {
  const { t } = useTranslation("otherAssets");
  const { params } = useRoute<RouteProp<SwapRoutes, "otherAssetsSwapProgress">>();
  const { closing } = useClosingTransition();
  const progress = useSwapProgress(params, closing);
  const { query, order, mode, sides, payment, secondsLeft, isExpired, verdict } = progress;
  const isReady = order !== undefined && query.isFetchedAfterMount;
  // What was known before this screen opened is nothing to pay by.
  const fresh = {
    data: isReady ? order : undefined,
    isError: query.isError,
    isFetching: query.isFetching,
    fetchStatus: query.fetchStatus,
    refetch: query.refetch,
  };
  useSwipeAfterAppear(!isReady && !isOrderOutOfReach(fresh));
  const road = useDepositRoad(progress, params);
  const cancel = useCancelSwap(progress, road);
  const done = useLeaveOrder(params.returnTo);

  const [open, setOpen] = useState<"lastWord" | "schedule" | "notice">();
  const close = () => setOpen(undefined);
  const isHeld = isExpired || !verdict.mayPay || progress.isTronWaiting;
  // What the user is about to agree to holds no more, or has changed under his finger.
  const terms = termsOf(progress);
  const [shownTerms, setShownTerms] = useState(terms);
  const hasChanged = shownTerms !== terms;
  if (hasChanged) setShownTerms(terms);
  if ((isHeld || hasChanged) && open && open !== "schedule") close();

  if (!order || !isReady) {
    return (
      <OrderFrame query={fresh} closing={closing}>
        {null}
      </OrderFrame>
    );
  }

  const { paid, got, stablecoin } = sides;
  const amounts = progress.gaslessAmounts;
  const isGasless = mode === "relay" || mode === "forward";
  const paidDecimals = (isGasless ? amounts?.decimals : undefined) ?? paid.decimals;
  const withFee =
    mode === "token" && payment.gasless && payment.fee !== undefined && order.amount_in
      ? String(BigInt(order.amount_in) + BigInt(payment.fee))
      : undefined;
  const payAmount = withFee ?? (isGasless ? amounts?.total : undefined) ?? order.amount_in;
  const textOf = (amount: string | number | undefined, decimals?: number, symbol = paid.symbol) =>
    formatSwapSmallestUnitAmountWithSymbol(amount, decimals, symbol, "progress");
  const payText = textOf(payAmount, paidDecimals, paid.caption);
  const depositText = textOf(order.amount_in, paidDecimals);
  const receiveText = textOf(order.amount_out, got.decimals, got.caption);
  const feeText = feeTextOf(progress, road);
  const feeLabel =
    mode === "relay"
      ? t("swap.gasless.gasFee", { token: stablecoin.symbol })
      : t("swap.networkGas");
  const riskFee = getSwapRiskFeeDisplay(order, got.decimals, paid.symbol);
  const schedule = riskFeeScheduleRows(order.risk_fee?.tiers);
  const notice = riskFee && riskFeeNotice(order.risk_fee);
  const countdown = formatDurationSeconds(secondsLeft);
  const isSettled = isSwapStageSettled(order.status);

  const goOn = () => {
    if (!isHeld && !road.isRunning) setOpen(notice ? "notice" : "lastWord");
  };
  const totalDeducted = isGasless && (
    <SummaryRow
      emphasized
      label={t("swap.gasless.totalDeducted", { token: stablecoin.symbol })}
      value={textOf(amounts?.total, amounts?.decimals, stablecoin.symbol)}
    />
  );

  return (
    <>
      <OrderFrame
        query={query}
        closing={closing}
        footer={
          isSettled ? (
            <Button onPress={done}>{t("common:done")}</Button>
          ) : (
            <Actions
              progress={progress}
              road={road}
              cancel={cancel}
              isHeld={isHeld}
              onGoOn={goOn}
            />
          )
        }
      >
        <SummaryDualHero
          top={{
            label: t(withFee ? "swap.nvtGas.totalPayment" : "swap.youPay"),
            amount: formatSwapSmallestUnitAmount(payAmount, paidDecimals, "progress"),
            unit: paid.caption,
            iconSymbol: paid.symbol,
            nvtIdentifier: paid.identifier,
            chain: paid.chain,
            showChainBadge: paid === stablecoin,
          }}
          bottom={{
            label: t("swap.youReceive"),
            amount: formatSwapSmallestUnitAmount(order.amount_out, got.decimals, "progress"),
            unit: got.caption,
            receive: true,
            iconSymbol: got.symbol,
            nvtIdentifier: got.identifier,
            chain: got.chain,
            showChainBadge: got === stablecoin,
          }}
        />
        <SummaryCard>
          <SummaryRow label={t("swap.flatFee")} value={textOf(order.fee, paidDecimals)} />
          {riskFee && (
            <RiskFeeRows
              fee={riskFee}
              symbol={paid.symbol}
              onPress={schedule ? () => setOpen("schedule") : undefined}
            />
          )}
          {withFee && <SummaryRow label={t("swap.nvtGas.swapAmount")} value={depositText} />}
          <SummaryRow label={feeLabel} value={feeText ?? <LoadingIndicator />} />
          {isGasless && (
            <SummaryRow
              label={t("swap.gasless.paymentAmount")}
              value={textOf(amounts?.payment, amounts?.decimals, stablecoin.symbol)}
            />
          )}
          {totalDeducted}
        </SummaryCard>
        <OrderPartiesCard order={order} payer={payerOf(progress)}>
          <SummaryRow badge label={t("wallet:txSummary.expiresIn")} value={countdown} />
        </OrderPartiesCard>
        <Messages progress={progress} road={road} cancel={cancel} isHeld={isHeld} />
        {isSettled && (
          <SummaryCard label={t("swap.progress")}>
            <StageList order={order} sides={sides} />
          </SummaryCard>
        )}
      </OrderFrame>

      <ConfirmTransactionDrawer
        visible={open === "lastWord"}
        onClose={close}
        onConfirm={road.pay}
        note={t("wallet:txSummary.irreversibleNote")}
        confirmDisabled={isHeld}
        confirmPending={road.isRunning}
      >
        {withFee ? (
          <SummaryRow emphasized label={t("swap.nvtGas.swapAmount")} value={depositText} />
        ) : (
          <SummaryRow emphasized label={t("wallet:txSummary.youPay")} value={payText} />
        )}
        {riskFee && <RiskFeeRows fee={riskFee} symbol={paid.symbol} />}
        <SummaryRow
          label={t("wallet:txSummary.youReceive")}
          value={receiveText}
          valueColor="#67A421"
        />
        <SummaryRow label={feeLabel} value={feeText ?? NO_AMOUNT} />
        {withFee && <SummaryRow emphasized label={t("swap.nvtGas.totalPayment")} value={payText} />}
        {totalDeducted}
        <SummaryRow label={t("wallet:txSummary.expiresIn")} value={countdown} />
      </ConfirmTransactionDrawer>
      {notice && riskFee && (
        <RiskFundsNoticeModal
          visible={open === "notice"}
          notice={notice}
          level={riskFee.level}
          score={order.risk_fee?.score}
          amount={riskFee.amount}
          symbol={got.symbol}
          onClose={close}
          onContinue={() => setOpen("lastWord")}
          continueDisabled={isHeld || road.isRunning}
        />
      )}
      {schedule && (
        <RiskFeeScheduleModal visible={open === "schedule"} onClose={close} rows={schedule} />
      )}
    </>
  );
}

const payerOf = ({ mode, wallet }: SwapProgress): string =>
  mode === "token" ? wallet.accountAddress : wallet.payer;

type PartProps = {
  progress: SwapProgress;
  road: DepositRoad;
  cancel: ReturnType<typeof useCancelSwap>;
  isHeld: boolean;
};

/** The relay has the deposit, or may have it. */
const isForwardBusy = ({ mode, gasless, pollOnly }: SwapProgress, road: DepositRoad): boolean =>
  mode === "forward" &&
  (road.execution.isPending ||
    road.isInFlight ||
    (gasless?.status !== "approval_signature_required" &&
      (pollOnly || road.execution.submissionMayBeUnknown)));

/** Under the cards: what holds the payment up, what has become of it, and what can be done. */
function Messages({ progress, road, cancel, isHeld }: PartProps) {
  const { t } = useTranslation("otherAssets");
  const { order, mode, verdict, deposit, payment, gasless, isExpired, isUnpaid } = progress;
  const { execution, relayRun, failure, isRunning } = road;
  if (!order) return null;
  const token = order.token.toUpperCase();
  const live = (text: string) => (
    <Text accessibilityLiveRegion="polite" variant="body">
      {text}
    </Text>
  );
  const isOpen = deposit.state === "open";
  const { problem } = verdict;

  const forwardText = (): ReactNode => {
    if (mode !== "forward") return null;
    if (progress.isTronWaiting)
      return <FieldMessage>{t("swap.waitingForPreviousTx")}</FieldMessage>;
    const { errorCode } = execution;
    const mayHaveGone = isSwapGaslessDontRetryError(errorCode);
    if (gasless?.status === "approval_signature_required" && !mayHaveGone) {
      return live(t("swap.gasless.approvalRecoveryHint"));
    }
    if (gasless?.status === "verifying_transaction" || mayHaveGone) {
      return live(t("swap.gasless.pollUnknown"));
    }
    if (errorCode) {
      const values = { nativeSymbol: gaslessNativeSymbol(order.chain), token };
      return <FieldMessage>{t(swapGaslessErrorTranslationKey(errorCode), values)}</FieldMessage>;
    }
    const isUnderWay = gasless?.status === "submitting" || execution.isPending || progress.pollOnly;
    if (!isUnderWay) return null;
    return (
      <>
        {live(t("swap.gasless.submitting"))}
        {progress.isPreparingSubsidy && live(t("swap.gasless.preparingGasSubsidy"))}
      </>
    );
  };
  const relayText = () => {
    if (relayRun.isRunning) return live(t("swap.gasless.submitting"));
    if (!relayRun.isOpen) return null;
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
      {isUnpaid && !isOpen && problem && (
        <FieldMessage>{t(problem.key, problem.values)}</FieldMessage>
      )}
      {isUnpaid && !isOpen && progress.isFeeLoading && live(t("swap.info.retrievingGasFee"))}
      {forwardText()}
      {relayText()}
      {road.canCheckStatus
        ? live(t(payment.errorKey ?? "otherAssets:swap.nvtGas.errors.unknown"))
        : payment.errorKey && <FieldMessage>{t(payment.errorKey)}</FieldMessage>}
      {mode === "forward" && execution.recoveryAction === "rebuild" && cancel.isAllowed && (
        <Button loading={cancel.isCancelling} onPress={() => void cancel.rebuild()}>
          {t("swap.gasless.rebuild")}
        </Button>
      )}
      {isUnpaid && failure?.mayRetry && !isExpired ? (
        <View style={styles.retry}>
          <FieldMessage>{t("swap.autoSend.retryHint")}</FieldMessage>
          {failure.detail && (
            <Text variant="body" numberOfLines={3} style={styles.detail}>
              {failure.detail}
            </Text>
          )}
          <Button disabled={isHeld} loading={isRunning} onPress={road.pay}>
            {t("swap.autoSend.retry")}
          </Button>
        </View>
      ) : (
        isUnpaid &&
        isExpired &&
        !isOpen && <FieldMessage tone="warning">{t("swap.errors.orderExpired")}</FieldMessage>
      )}
    </>
  );
}

/** The buttons of an order that isn't over. */
function Actions({ progress, road, cancel, isHeld, onGoOn }: PartProps & { onGoOn: () => void }) {
  const { t } = useTranslation("otherAssets");
  const { mode, deposit, isUnpaid, gasless } = progress;
  const { execution, relayRun, isRunning, failure } = road;
  if (!isUnpaid || deposit.state === "sent") return null;
  if (deposit.state === "reading") return <LoadingIndicator size="large" />;
  if (road.canCheckStatus) {
    return (
      <Button loading={isRunning} onPress={road.pay}>
        {t("swap.nvtGas.checkStatus")}
      </Button>
    );
  }
  if (relayRun.isOpen) {
    if (!relayRun.canResume && !isRunning) return null;
    // It may have spent the balance already: nothing but the request itself counts.
    return (
      <Button loading={isRunning} onPress={road.pay}>
        {t("common:continue")}
      </Button>
    );
  }
  if (failure?.mayRetry && !progress.isExpired) {
    return cancel.isAllowed ? <CancelButton cancel={cancel} isIdle={isRunning} /> : null;
  }

  const isBusy = isForwardBusy(progress, road);
  const isLooking =
    mode === "forward" &&
    !isBusy &&
    !execution.errorCode &&
    execution.recoveryAction === "execute" &&
    execution.isBlockedByStatus;
  if (isLooking) return <LoadingIndicator size="large" />;
  const canSign =
    mode !== "forward" ||
    isBusy ||
    (["awaiting_signature", "failed", "approval_signature_required"].includes(
      gasless?.status ?? "",
    ) &&
      !execution.isBlockedByStatus);
  return (
    <View style={styles.buttons}>
      {(cancel.isAllowed || isBusy || isRunning) && (
        <CancelButton
          cancel={cancel}
          // While nobody has the signature yet, an order whose answer was lost can still be given up.
          isIdle={isRunning || road.isInFlight || !cancel.isAllowed}
        />
      )}
      {canSign && (
        <Button
          disabled={isHeld || isRunning || isBusy}
          onPress={onGoOn}
          style={summaryActionStyle.button}
        >
          {t(isRunning || isBusy ? "swap.autoSend.sending" : "common:continue")}
        </Button>
      )}
    </View>
  );
}

type CancelProps = { cancel: PartProps["cancel"]; isIdle: boolean };

function CancelButton({ cancel, isIdle }: CancelProps) {
  const { t } = useTranslation("common");
  return (
    <Button
      color="ghost"
      disabled={isIdle}
      loading={cancel.isCancelling}
      onPress={() => void cancel.ask()}
      style={summaryActionStyle.button}
    >
      {t("cancel")}
    </Button>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: "row", gap: 12 },
  retry: { gap: 8 },
  detail: { fontSize: 12, lineHeight: 17 },
});
