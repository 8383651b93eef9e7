import { useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { isUnavailable } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { otherAssetsSendRoutes } from "@/otherassets/send/screens/routes";
import { Button } from "@/ui/buttons/Button";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { useClosingTransition, useSwipeAfterAppear } from "@/ui/navigation/screenTransitions";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryDualHero } from "@/ui/summary/SummaryDualHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { useStateColors } from "@/ui/text/stateColors";
import { feeTextOf, paidAmountOf, termsOf } from "../progress/depositTerms";
import { useCancelSwap } from "../progress/useCancelSwap";
import { useDepositRun } from "../progress/useDepositRun";
import { useSwapProgress, type SwapProgress } from "../progress/useSwapProgress";
import {
  formatSwapSmallestUnitAmount,
  formatSwapSmallestUnitAmountWithSymbol,
  NO_AMOUNT,
} from "../relay/amounts";
import { formatDurationSeconds } from "../relay/expiry";
import { isSwapStageSettled } from "../relay/order";
import { getSwapRiskFeeDisplay, riskFeeNotice, riskFeeScheduleRows } from "../relay/riskFee";
import { OrderFrame } from "../progress/OrderFrame";
import { DepositActions } from "./DepositActions";
import { DepositMessages } from "./DepositMessages";
import { OrderPartiesCard } from "./OrderPartiesCard";
import { RiskFeeRows } from "./RiskFeeRows";
import { RiskFeeScheduleModal, RiskFundsNoticeModal } from "./RiskModals";
import { StageList } from "./StageList";
import { useLeaveOrder } from "./useLeaveOrder";
import { type SwapRoutes, swapRoutes } from "./routes";

/** Loads the next screens early, since the connection may be lost once the deposit is being sent. */
function preloadResultScreens(): void {
  otherAssetsSendRoutes.otherAssetsSendProgress.component.preload();
  swapRoutes.otherAssetsSwapStatus.component.preload();
}

/** An order waiting for its deposit: what the user pays and receives, and the buttons to pay or cancel. */
export function OtherAssetsSwapProgressScreen() {
  const { t } = useTranslation("otherAssets");
  const { success } = useStateColors();
  const { params } = useRoute<RouteProp<SwapRoutes, "otherAssetsSwapProgress">>();
  const { closing } = useClosingTransition();
  const progress = useSwapProgress(params, closing);
  const { query, order, mode, sides, secondsLeft, isExpired, verdict } = progress;
  const isReady = order !== undefined && query.isFetchedAfterMount;
  // The user must not pay based on data from before this screen opened.
  const fresh = {
    data: isReady ? order : undefined,
    isError: query.isError,
    errorUpdateCount: order ? 0 : query.errorUpdateCount,
    isFetching: query.isFetching,
    fetchStatus: query.fetchStatus,
    refetch: query.refetch,
  };
  useSwipeAfterAppear(!isReady && !isUnavailable(fresh));
  const run = useDepositRun(progress, params);
  const cancel = useCancelSwap(progress, run);
  const leave = useLeaveOrder(params.returnTo);
  useEffect(preloadResultScreens, []);

  const [open, setOpen] = useState<"confirmation" | "schedule" | "notice">();
  const close = () => setOpen(undefined);
  const isBlocked = isExpired || !verdict.mayPay || progress.isTronWaiting;
  // Closes the notice or the confirmation if the order can't be paid anymore, or if the terms have changed since the
  // user read them.
  const terms = termsOf(progress);
  const [shownTerms, setShownTerms] = useState(terms);
  const hasChanged = shownTerms !== terms;
  if (hasChanged) setShownTerms(terms);
  if ((isBlocked || hasChanged) && open && open !== "schedule") close();

  if (!order || !isReady) {
    return (
      <OrderFrame query={fresh} closing={closing}>
        {null}
      </OrderFrame>
    );
  }

  const { paid, got, stablecoin } = sides;
  const amounts = progress.gaslessAmounts;
  const { isGasless, includesTokenFee, ...pay } = paidAmountOf(order, progress);
  const textOf = (amount: string | number | undefined, decimals?: number, symbol = paid.symbol) =>
    formatSwapSmallestUnitAmountWithSymbol(amount, decimals, symbol, "progress");
  const payText = textOf(pay.amount, pay.decimals, paid.caption);
  const depositText = textOf(order.amount_in, pay.decimals);
  const receiveText = textOf(order.amount_out, got.decimals, got.caption);
  const feeText = feeTextOf(progress, run);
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
    if (!isBlocked && !run.isRunning) setOpen(notice ? "notice" : "confirmation");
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
        messages={<DepositMessages progress={progress} run={run} />}
        footer={
          isSettled ? (
            <Button onPress={leave}>{t("common:done")}</Button>
          ) : (
            <DepositActions
              progress={progress}
              run={run}
              cancel={cancel}
              isBlocked={isBlocked}
              onGoOn={goOn}
            />
          )
        }
      >
        <SummaryDualHero
          top={{
            label: t(includesTokenFee ? "swap.nvtGas.totalPayment" : "swap.youPay"),
            amount: formatSwapSmallestUnitAmount(pay.amount, pay.decimals, "progress"),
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
          <SummaryRow label={t("swap.flatFee")} value={textOf(order.fee, pay.decimals)} />
          {riskFee && (
            <RiskFeeRows
              fee={riskFee}
              symbol={paid.symbol}
              onPress={schedule ? () => setOpen("schedule") : undefined}
            />
          )}
          {includesTokenFee && (
            <SummaryRow label={t("swap.nvtGas.swapAmount")} value={depositText} />
          )}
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
        {isSettled && (
          <SummaryCard label={t("swap.progress")}>
            <StageList order={order} sides={sides} />
          </SummaryCard>
        )}
      </OrderFrame>

      <ConfirmTransactionDrawer
        visible={open === "confirmation"}
        onClose={close}
        onConfirm={run.pay}
        note={t("wallet:txSummary.irreversibleNote")}
        confirmDisabled={isBlocked}
        confirmPending={run.isRunning}
      >
        {includesTokenFee ? (
          <SummaryRow emphasized label={t("swap.nvtGas.swapAmount")} value={depositText} />
        ) : (
          <SummaryRow emphasized label={t("wallet:txSummary.youPay")} value={payText} />
        )}
        {riskFee && <RiskFeeRows fee={riskFee} symbol={paid.symbol} />}
        <SummaryRow
          label={t("wallet:txSummary.youReceive")}
          value={receiveText}
          valueColor={success}
        />
        <SummaryRow label={feeLabel} value={feeText ?? NO_AMOUNT} />
        {includesTokenFee && (
          <SummaryRow emphasized label={t("swap.nvtGas.totalPayment")} value={payText} />
        )}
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
          onContinue={() => setOpen("confirmation")}
          continueDisabled={isBlocked || run.isRunning}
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
