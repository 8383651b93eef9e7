import { type RouteProp, useRoute } from "@react-navigation/native";
import { useEffect, type ReactNode } from "react";
import { isSolanaOnCurveAddress } from "@/base/addresses/solanaCurve";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { amountFormatted, formatNumber } from "@/base/amounts/formatNumber";
import {
  chainFamilyOf,
  SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS,
  SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD_OPTIONS,
} from "@/base/config/otherAssets";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useTranslation } from "@/i18n/useTranslation";
import { PaymentSummaryPage } from "@/send/summary/PaymentSummaryPage";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { fromBaseUnits } from "../../assets/units";
import { isBitcoinFeeHigh } from "../../chains/bitcoin/bitcoinFees";
import { feeText } from "../form/feeTexts";
import { InlineRetryNotice } from "../form/InlineRetryNotice";
import { TransferGaslessResume } from "../form/TransferGaslessResume";
import { usePreviousAttempt } from "../confirm/usePreviousAttempt";
import { useRelayJob } from "../confirm/useRelayJob";
import { useSendRun } from "../confirm/useSendRun";
import { type SummaryFee, useSummaryFee } from "../confirm/useSummaryFee";
import { useSummaryTransfer } from "../confirm/useSummaryTransfer";
import { payableAmount } from "../payableAmount";
import { chainModuleOf } from "../../chainModules";
import { otherAssetsRoutes } from "../../screens/routes";
import { type OtherAssetsSendRoutes, otherAssetsSendRoutes } from "./routes";

const NOT_KNOWN = "-";

/** Loads the code of the next screens in advance, since that may fail once the transfer is running. */
async function preloadResultScreens(network: string): Promise<void> {
  otherAssetsSendRoutes.otherAssetsSendProgress.component.preload();
  otherAssetsRoutes.otherAssetsTransactionStatus.component.preload();
  await chainModuleOf(network).history();
}

/** Shows a transfer on another chain for the final confirmation, sends it, and leads to its result. */
export function OtherAssetsSendSummary() {
  const { t } = useTranslation();
  const red = useErrorColor();
  const { params } = useRoute<RouteProp<OtherAssetsSendRoutes, "otherAssetsSendSummary">>();
  const { network, assetSymbol, address, decimals, nickname, useGasless = false } = params;
  const summary = useSummaryTransfer(params);
  const { asset, native, isNative, transfer, records, method } = summary;
  const feeQuery = useSummaryFee(summary);
  const earlier = usePreviousAttempt(summary, params);
  const job = useRelayJob(params, summary);
  const { isBlocked, recheck } = job;
  const send = useSendRun({ params, summary, fee: feeQuery, earlier, isBlocked, recheck });
  const { message, failure, isOver, isUnapproved } = send.view;
  useEffect(() => void preloadResultScreens(network).catch(() => undefined), [network]);
  if (!asset || !native) return null;

  // An earlier attempt still costs the fee that it was signed with.
  const fee: SummaryFee | undefined =
    earlier.fee === undefined
      ? feeQuery.fee
      : { fee: earlier.fee, reservedFee: earlier.fee, isInToken: useGasless };
  const coins = (units: bigint) => fromBaseUnits(units, native.decimals);
  const tokens = (units: bigint) => formatNumber(fromBaseUnits(units, decimals));
  const { isGasShort, remaining = 0n } = payableAmount({
    isNative,
    isGasless: useGasless,
    amount: transfer.amount,
    balance: summary.balance,
    nativeBalance: summary.nativeBalance,
    fee: (useGasless ? fee?.fee : fee?.reservedFee) ?? 0n,
    minFee: fee?.minFee,
  });
  const isCoinShort = !earlier.isOutcomeUnknown && isGasShort;
  const paysFromBalance = isNative || useGasless;
  const amount = formatNumber(params.amount);
  const networkName = SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS.find(
    ({ value }) => value === network,
  )?.label;

  const feeRow = () => {
    const mayVary = t("wallet:txSummary.feeMayVary");
    if (!fee) return { value: NOT_KNOWN, subValue: mayVary };
    if (useGasless) return { value: `${tokens(fee.fee)} ${assetSymbol}`, subValue: mayVary };
    const value = `${coins(fee.fee)} ${native.symbol}`;
    const parts = asset.standard === "trc20" || chainFamilyOf(network) === "utxo";
    const hasParts = parts && earlier.fee === undefined;
    const [, ...under] = hasParts ? feeText(t, fee, native, asset).split("\n") : [];
    return { value, subValue: under.join(" ") || mayVary };
  };
  const total = () => {
    if (!fee) return { value: NOT_KNOWN };
    if (paysFromBalance) return { value: `${tokens(transfer.amount + fee.fee)} ${assetSymbol}` };
    return {
      value: `${amount} ${assetSymbol}`,
      subValue: `+ ≈${coins(fee.fee)} ${native.symbol}`,
    };
  };
  const isMethodUnavailable =
    (method === "tronRelay" && (!summary.tronRelay || !summary.tronContracts)) ||
    (method === "relayV1" &&
      (!!params.buyOrderId ||
        !records.support?.supported ||
        !records.support.relayContractAddress));
  const isWaiting =
    send.isSending ||
    isOver ||
    isMethodUnavailable ||
    (method === "transferRelay" && records.isAssetListPending);
  const canContinue = !isWaiting && (earlier.isOutcomeUnknown || fee !== undefined);

  const isHinted = earlier.isOutcomeUnknown && !job.isBlocked && !isOver;
  const hint = job.hint ?? (isHinted ? "otherAssets:send.resumeTransferHint" : undefined);
  const mustWait = job.isBlocked || message?.about === "otherTransfer";
  const rows = (
    <>
      <SummaryRow label={t("wallet:send.gasFeeLabel")} {...feeRow()} />
      <SummaryRow emphasized label={t("wallet:txSummary.totalDebited")} {...total()} />
    </>
  );
  return (
    <>
      <PaymentSummaryPage
        onPay={send.send}
        onBeforeConfirm={send.freezeTerms}
        canContinue={canContinue}
        isBlocked={isCoinShort || job.isBlocked}
        // Above the buttons, so that users see on every phone what they must know before they pay, and why "Continue"
        // is disabled.
        notice={
          <>
            {isCoinShort && (
              <Notice>
                {t("otherAssets:send.insufficientGas", {
                  symbol: native.symbol,
                  network: networkName,
                })}
              </Notice>
            )}
            {feeQuery.problem && earlier.fee === undefined && (
              <Notice>{t(feeQuery.problem.key, feeQuery.problem.values)}</Notice>
            )}
            {feeQuery.hasFailed && earlier.fee === undefined && (
              <InlineRetryNotice
                message={t("otherAssets:send.feeUnavailable")}
                textStyle={{ color: red }}
                onPress={feeQuery.retry}
              />
            )}
            {message?.about === "terms" && <Notice tone={message.tone}>{message.text}</Notice>}
            {mustWait && (
              <Notice tone="warning">{t("otherAssets:send.previousTransferPendingHint")}</Notice>
            )}
            {hint && <Notice tone="warning">{t(hint)}</Notice>}
            {message && !message.about && !failure && !job.hint && (
              <Notice tone={message.tone}>{message.text}</Notice>
            )}
            {network === "bitcoin" && fee && isBitcoinFeeHigh(fee.fee, transfer.amount) && (
              <Notice tone="warning">{t("otherAssets:send.bitcoinHighFeeWarning")}</Notice>
            )}
            {network === "bitcoin" && (
              <Notice tone="warning">{t("otherAssets:send.bitcoinInscriptionWarning")}</Notice>
            )}
            {network === "solana" && !isSolanaOnCurveAddress(address) && (
              <Notice tone="warning">{t("otherAssets:send.solanaOffCurveRecipientWarning")}</Notice>
            )}
          </>
        }
        noticeButton={
          mustWait && (
            <TransferGaslessResume
              networkMode={summary.networkMode}
              network={network}
              fromAddress={transfer.from}
              waiting={params}
            />
          )
        }
        confirmation={
          <>
            <SummaryRow label={t("wallet:send.send")} value={`${amount} ${assetSymbol}`} />
            <SummaryRow
              mono
              label={t("otherAssets:send.to")}
              value={truncateWalletAddress(address)}
            />
            {rows}
          </>
        }
      >
        <SummaryHero
          directionLabel={t("wallet:txSummary.youSend")}
          amount={amount}
          unit={assetSymbol}
          iconSymbol={assetSymbol}
          chain={network}
          showChainBadge={!isNative}
        />
        <SummaryCard label={t("wallet:txSummary.recipient")}>
          <SummaryRow
            mono
            label={t("otherAssets:send.to")}
            value={truncateWalletAddress(address)}
            copyValue={address}
          />
          {!!nickname && <SummaryRow label={t("wallet:send.nickname")} value={nickname} />}
        </SummaryCard>
        <SummaryCard label={t("wallet:txSummary.details")}>
          <SummaryRow
            label={t("otherAssets:send.from")}
            value={summary.name}
            subValue={truncateWalletAddress(transfer.from)}
          />
          <SummaryRow
            label={t("wallet:txSummary.network")}
            value={networkName}
            subValue={
              SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD_OPTIONS.find(
                ({ value }) => value === asset.standard,
              )?.label
            }
          />
          {rows}
          {/* Hidden if an earlier attempt may already have reduced the balance. */}
          {!earlier.isOutcomeUnknown && (
            <SummaryRow
              label={t("otherAssets:send.availableLabel")}
              value={`${amountFormatted(fromBaseUnits(remaining, decimals), decimals, "floor")} ${assetSymbol}`}
            />
          )}
        </SummaryCard>
      </PaymentSummaryPage>
      <SendLoadingModal
        isOpen={failure !== undefined}
        statusAPI={TaskExecutionState.ERROR}
        loadingText=""
        errorText={failure?.title ?? ""}
        errorSubText={failure?.text}
        backBtnText={t("common:back")}
        onClose={send.closeFailure}
      />
      <LoadingModal
        isOpen={!!isUnapproved}
        statusAPI={TaskExecutionState.ERROR}
        loadingText=""
        errorText={`❌ ${t("common:networkError")}`}
        errorSubText={t("common:networkError")}
        backBtnText={t("common:back")}
        onClose={send.closeFailure}
        onRetry={send.send}
      />
    </>
  );
}

const Notice = ({ tone, children }: { tone?: "error" | "warning"; children: ReactNode }) => (
  <FieldMessage tone={tone}>{children}</FieldMessage>
);
