import {
  CommonActions,
  useNavigation,
  usePreventRemove,
  useRoute,
  type RouteProp,
} from "@react-navigation/native";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { shortenAddress } from "@/base/addresses/addresses";
import { bn, floor } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { VEXA_DECIMAL_PLACES } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";
import { useColorMode } from "@/base/settings/useColorMode";
import { useSendStages } from "@/chain/payment/confirm/useSendStages";
import { useTranslation } from "@/i18n/useTranslation";
import { PaymentSummaryPage } from "@/send/summary/PaymentSummaryPage";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { coinsOfWei } from "../history/vexaRow";
import { useKeptVexaTransfer } from "../send/useKeptVexaTransfer";
import { useVexaTransferFee } from "../send/useVexaFees";
import { useVexaPayment } from "../send/useVexaPayment";
import { transferOf } from "../send/vexaTransfer";
import { type VexaRoutes, vexaRoutes } from "./routes";

const UNKNOWN = "—";

/** The final confirmation of a payment on the layer-2 chain, and the payment itself. */
export function VexaTransactionSummary() {
  const { params } = useRoute<RouteProp<VexaRoutes, "vexaTransactionSummary">>();
  const { t } = useTranslation("wallet");
  const account = useCurrentAccount();
  const vexaAccount = useVexaAccount(account?.name);
  const from = vexaAccount?.address ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const { chainName, symbol: nativeSymbol } = resolveVexaNetwork(networkMode, config);

  const transfer = useMemo(
    () => transferOf(params, { networkMode, from }),
    [params, networkMode, from],
  );
  const kept = useKeptVexaTransfer(transfer);
  const estimate = useVexaTransferFee(transfer);
  const fee = kept && !kept.isGivenUp ? kept.fee : estimate;
  const payment = useVexaPayment({
    params,
    transfer,
    accountName: account?.name,
    privateKey: vexaAccount?.privateKey,
    nativeSymbol,
    shownFee: fee,
    isKept: kept !== undefined,
  });
  const finish = useHandOff(payment);
  // Loads the next screen early, since the connection may be lost once the payment is running.
  useEffect(() => vexaRoutes.vexaTransactionStatus.component.preload(), []);

  const isToken = params.mode === "token";
  const symbol = isToken ? params.tokenSymbol : nativeSymbol;
  const { amount, recipient } = params;
  const inCoins = (coins: string) => `${formatNumber(coins)} ${nativeSymbol}`;
  const feeText = fee === undefined ? UNKNOWN : inCoins(coinsOfWei(fee));
  const total = fee && bn(amount).plus(coinsOfWei(fee));
  const rest = total && bn(vexaAccount?.balance).minus(total);
  const remaining =
    rest && inCoins(rest.gt(0) ? bn(floor(rest, VEXA_DECIMAL_PLACES)).toFixed() : "0");
  const amountText = `${formatNumber(amount)} ${symbol}`;
  const to = (copyValue?: string) => (
    <SummaryRow
      mono
      label={t("transactionSummary.to")}
      value={shortenAddress(recipient) || "-"}
      copyValue={copyValue}
    />
  );
  const hint =
    payment.feeHint ?? payment.blockReason ?? (kept && "otherAssets:send.resumeTransferHint");
  return (
    <>
      <PaymentSummaryPage
        canContinue={payment.status === TaskExecutionState.IDLE && !payment.blockReason}
        onPay={payment.pay}
        onBeforeConfirm={payment.confirmFee}
        notice={hint && <Hint>{t(hint)}</Hint>}
        confirmation={
          <>
            <SummaryRow label={t("transactionSummary.send")} value={amountText} />
            {to()}
            <SummaryRow label={t("txSummary.networkFee")} value={feeText} />
          </>
        }
      >
        <SummaryHero
          directionLabel={t("txSummary.youSend")}
          amount={formatNumber(amount)}
          unit={symbol}
          iconSymbol={isToken ? symbol : "VEXA"}
          chain="vexa"
          showChainBadge={isToken}
        />
        <SummaryCard label={t("txSummary.recipient")}>{to(recipient)}</SummaryCard>
        <SummaryCard label={t("txSummary.details")}>
          <SummaryRow
            label={t("transactionSummary.from")}
            value={account?.name ?? "-"}
            subValue={shortenAddress(from) || "-"}
          />
          <SummaryRow label={t("txSummary.network")} value={chainName} />
          <SummaryRow
            label={t("txSummary.networkFee")}
            value={feeText}
            subValue={t("txSummary.feeMayVary")}
          />
          {!isToken && (
            <SummaryRow label={t("txSummary.remainingAfterSend")} value={remaining ?? UNKNOWN} />
          )}
          <SummaryRow
            emphasized
            label={t("txSummary.totalDebited")}
            value={isToken ? amountText : total ? inCoins(total.toFixed()) : UNKNOWN}
            subValue={
              isToken
                ? `+ ≈${feeText === UNKNOWN ? `${UNKNOWN} ${nativeSymbol}` : feeText}`
                : undefined
            }
          />
        </SummaryCard>
      </PaymentSummaryPage>
      <Progress {...payment} onShown={finish} />
    </>
  );
}

/** Something that the user should know before paying. */
function Hint({ children }: { children: string }) {
  const { colorScheme } = useColorMode();
  return (
    <Text role="alert" variant="caption" style={{ color: colorScheme.warningText }}>
      {children}
    </Text>
  );
}

const LOGO = <TokenIcon symbol="VEXA" size={56} />;

type Payment = ReturnType<typeof useVexaPayment>;

/** Keeps the user here while the payment is running. Then the result replaces the screens that led to it. */
function useHandOff({ status, result }: Payment): () => void {
  const navigation = useNavigation();
  const [isShown, setIsShown] = useState(false);
  const isBusy = status === TaskExecutionState.PENDING || status === TaskExecutionState.SUCCESS;
  usePreventRemove(isBusy && !isShown, () => undefined);
  const open = useEffectEvent(() => {
    navigation.dispatch((state) => {
      const isStep = ({ name }: { name: string }) =>
        name === "vexaSend" || name === "vexaTransactionSummary";
      const routes = [
        ...state.routes.filter((route) => !isStep(route)),
        { name: "vexaTransactionStatus", params: result },
      ];
      return CommonActions.reset({ ...state, routes, index: routes.length - 1 });
    });
  });
  useEffect(() => {
    if (isShown) open();
  }, [isShown]);
  return () => setIsShown(true);
}

function Progress({
  status,
  step,
  problem,
  pay,
  reset,
  onShown,
}: Payment & { onShown: () => void }) {
  const { t } = useTranslation("wallet");
  const stages = useSendStages();
  const stage = stages[Math.min(step, stages.length - 1)]?.label;
  const message = problem?.message ?? "";
  return (
    <SendLoadingModal
      isOpen={status !== TaskExecutionState.IDLE}
      statusAPI={status}
      loadingText={t("sendProgress.preparingTitle")}
      errorText={t(
        problem?.isOutcomeUnknown
          ? "send.transactionStillUnderProcessing"
          : "transactionSummary.transactionFailed",
      )}
      errorSubText={
        problem?.isSelfContained
          ? message
          : `${t("sendProgress.failedAtStage", { stage })} ${message}`.trim()
      }
      backBtnText={t("common:back")}
      pendingIcon={LOGO}
      stageProgress={{ stages, currentStep: step, subtitle: t("sendProgress.keepAppOpen") }}
      onRetry={problem?.isFinal ? undefined : () => void pay()}
      onClose={reset}
      onSuccessComplete={onShown}
    />
  );
}
