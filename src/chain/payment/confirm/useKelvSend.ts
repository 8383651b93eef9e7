/*
 * Runs a KELV payment through its make, sign and send steps and mirrors it on the progress page.
 * Calling send opens that page and triggers the sequence, whose state then flows into the receipt
 * and the page. Success records the payment, while failure ends in a toast or stays on the page.
 * If the connection drops during sending, the user is taken to a pending result early, and the
 * hasLeft ref tells later callbacks that this happened.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import type { SubUnits } from "@/base/amounts/kelv";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { base64ToHexString } from "@/base/memo/memo";
import { useTranslation } from "@/i18n/useTranslation";
import { reachability } from "@/platform/reachability";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { AlreadyPaid } from "../makeSignSend";
import { useMakeSignSendSequence } from "../useMakeSignSendSequence";
import { getFailureReasonKey } from "./failureReason";
import { noteSentPayment } from "./noteSentPayment";
import { showPaymentFailure, warnOfEarlierPayment } from "./paymentFailureToast";
import type { PaymentSentParams } from "./paymentSent";
import type { TransactionSummaryParams } from "./paymentSummary";
import { presentPaymentSent } from "./presentPaymentSent";
import { useProgressPage } from "./useProgressPage";

/**
 * Steps count from 0: make, sign, send.
 */
const SENDING = 2;

/** Pays in KELV from an account of today, and follows the payment on the progress page. */
export function useKelvSend(
  { gasFee, sendValue, txMemo }: TransactionSummaryParams,
  account: DAZAccount,
) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const { shortAddress = "" } = account;
  const networkMode = accountNetworkMode(account);
  /** The user has been shown the result before there was one. */
  const hasLeft = useRef(false);

  const sequence = useMakeSignSendSequence({
    onSuccess: () =>
      noteSentPayment({
        shortAddress,
        networkMode,
        recipientAddress: sendValue.address,
        amount: sendValue.amount,
      }),
    onError: (failure, isOutcomeOpen) => {
      // The payment already went through earlier, so the page is closed and a warning takes the
      // place of a failure.
      if (failure instanceof AlreadyPaid) {
        progress.close();
        return warnOfEarlierPayment(t("sendProgress.gaslessAlreadyExecuted"));
      }
      // A user who hasn't been taken to the result gets no toast here. When the outcome is open
      // there's no toast either, because the pending result already shown still holds.
      if (!hasLeft.current || isOutcomeOpen) return;
      const reason = getFailureReasonKey(failure);
      showPaymentFailure(t("transactionSummary.transactionFailed"), reason && t(reason));
    },
  });
  const { apiState, currentStep, data, trigger, reset } = sequence;

  // Until the sequence has data, the receipt has no txid or timestamp and shows the requested fee.
  // Afterwards the fee comes from the signed transaction.
  const receipt: PaymentSentParams = {
    amountSend: sendValue.amount,
    fromAddress: shortAddress,
    toAddress: sendValue.address,
    timestamp: data?.sendResult.timestamp,
    txId: data?.sendResult.txHash,
    gasFee: data ? (data.signed.fee?.subUnits as SubUnits) : gasFee,
    networkMode,
    recipientChainType: "KELV",
    status: apiState,
    returnTo: { kind: "home", screen: "wallet" },
  };
  const progress = useProgressPage(sequence, {
    receipt,
    onRetry: () => send(),
    onLeave: () => {
      reset();
      navigation.navigate("home", { screen: "wallet" }, { pop: true });
    },
  });

  const send = () => {
    progress.open();
    trigger({
      fee: gasFee,
      recipients: [{ amount: sendValue.amount, recipient: sendValue.address }],
      memo: txMemo && base64ToHexString(txMemo),
    });
  };

  // Signed bytes that were on their way when the connection went may have arrived. Whatever was not signed yet
  // just fails, and says so.
  const onConnection = useEffectEvent((isConnected: boolean | undefined) => {
    // Only a definite false counts as offline, so undefined is ignored. The hasLeft test keeps a
    // connection that drops twice from presenting the result twice.
    if (isConnected !== false || currentStep !== SENDING || hasLeft.current) return;
    hasLeft.current = true;
    presentPaymentSent(navigation, { ...receipt, status: TaskExecutionState.PENDING });
  });
  const isPending = apiState === TaskExecutionState.PENDING;
  // Listens only while the payment is pending. The effect event sees the latest step and receipt,
  // so a step change needs no new subscription. What onChange returns becomes the effect's
  // cleanup.
  useEffect(
    () => (isPending ? reachability.onChange((connected) => onConnection(connected)) : undefined),
    [isPending],
  );

  return { send, isStarted: apiState !== TaskExecutionState.IDLE };
}
