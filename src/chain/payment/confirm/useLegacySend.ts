/*
 * Pays from a legacy account with a single transfer call and sorts its answer into paid, refused
 * or unknown. Paid and unknown both lead to the result page through present, as SUCCESS or
 * PENDING, while refuse keeps the failure in state for the caller. A lost connection can present
 * the pending result before the call has answered. The hasLeft ref is shared by all these paths,
 * so the result is presented at most once and no further payment starts after it.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { ENV_CONFIG } from "@/base/config/env";
import { ApiFailure } from "@/base/failures/apiFailure";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { rpcErrorOf } from "@/base/http/rpcError";
import { base64ToHexString } from "@/base/memo/memo";
import { callbackPayload, mutateCallback } from "@/contacts/scanning/paymentCallback";
import { useTranslation } from "@/i18n/useTranslation";
import { reachability } from "@/platform/reachability";
import { accountNetworkMode, type LegacyAccount } from "@/user/accounts/account";
import { useAppID } from "@/user/accounts/useUserStore";
import type { LegacyTransfer } from "../../node/legacyAccount";
import { isTransferOpen } from "../legacyTransfer";
import { useTransferToSingleRecipient } from "../useTransferToSingleRecipient";
import { noteSentPayment } from "./noteSentPayment";
import { showPaymentFailure } from "./paymentFailureToast";
import type { TransactionSummaryParams } from "./paymentSummary";
import { presentPaymentSent } from "./presentPaymentSent";

const { PENDING, SUCCESS, ERROR, IDLE } = TaskExecutionState;

/**
 * Pays in KELV from a legacy account. There is one call and no way to ask what became of it: when its answer is
 * lost the user is sent to his history, and nothing here pays again.
 */
export function useLegacySend(
  { gasFee, sendValue, txMemo, callbackMemoUrl, txMemoData }: TransactionSummaryParams,
  account: LegacyAccount,
) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const appID = useAppID();
  const { mutateAsync } = useTransferToSingleRecipient();
  const [state, setState] = useState<TaskExecutionState>(IDLE);
  const [failure, setFailure] = useState<unknown>();
  const hasLeft = useRef(false);
  const { shortAddress = "" } = account;
  const networkMode = accountNetworkMode(account);

  // The first call wins. If a dropped connection has already shown PENDING, a later SUCCESS
  // doesn't navigate again.
  const present = (status: TaskExecutionState, result: LegacyTransfer = {}) => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    presentPaymentSent(navigation, {
      amountSend: sendValue.amount,
      fromAddress: shortAddress,
      toAddress: sendValue.address,
      timestamp: result.timestamp,
      txId: result.txHash,
      gasFee,
      networkMode,
      recipientChainType: "KELV",
      status,
      returnTo: { kind: "home", screen: "wallet" },
    });
  };

  const refuse = (reason: unknown) => {
    const words = rpcErrorOf(reason instanceof ApiFailure ? reason.data : undefined)?.message;
    // A user who was already taken to the pending result gets a titled toast, even without words
    // from the node. Otherwise a toast appears only if the node gave a message, and the state set
    // below reports the failure.
    if (hasLeft.current) showPaymentFailure(t("transactionSummary.transactionFailed"), words);
    else if (words) showPaymentFailure(words);
    setFailure(reason);
    setState(ERROR);
  };

  const pay = async () => {
    // Checked before the call, while it's still certain that nothing was sent. This can therefore
    // be a plain failure that allows another try.
    if (reachability.isConnected() === false) return refuse(new ApiFailure("NETWORK_ERROR"));
    let result: LegacyTransfer;
    try {
      result = await mutateAsync({
        requestSignature: ENV_CONFIG.REQUEST_SIGNATURE,
        appID,
        userID: account.userID ?? "",
        privateKey: account.privateKey ?? "",
        recipient: sendValue.address,
        recipientType: "short-address",
        amount: sendValue.amount,
        fee: gasFee,
        memo: txMemo && base64ToHexString(txMemo),
      });
    } catch (reason) {
      // An error doesn't prove that the transfer failed. If it may still have gone through, it's
      // shown as pending, because calling it failed would invite a second payment.
      return isTransferOpen(reason) ? present(PENDING) : refuse(reason);
    }
    // Without a hash there's no proof of payment, so it's shown as pending and neither the
    // callback nor the payment record below is made.
    if (!result.txHash) return present(PENDING, result);
    if (callbackMemoUrl && txMemoData) {
      // Not awaited, so the result page doesn't wait for the callback's answer.
      void mutateCallback(
        callbackPayload(txMemoData, shortAddress, result.txHash),
        callbackMemoUrl,
      );
    }
    // Recorded before presenting, and also when the user has already left, since a late success is
    // still a payment.
    noteSentPayment({
      shortAddress,
      networkMode,
      recipientAddress: sendValue.address,
      amount: sendValue.amount,
    });
    present(SUCCESS, result);
  };

  // Two quick presses are one payment.
  const isPaying = useRef(false);
  // The guard is a ref because it changes at once, whereas state would let a second press through
  // until the next render. It's released after pay, so a refused payment can be tried again, but a
  // presented one can't.
  const send = async () => {
    if (isPaying.current || hasLeft.current) return;
    isPaying.current = true;
    setState(PENDING);
    await pay();
    isPaying.current = false;
  };

  // The single call has no separate steps to tell apart, so losing the connection at any time
  // while it's pending leaves the outcome unknown. The call itself goes on, and its answer is
  // still handled in pay.
  const onConnection = useEffectEvent((isConnected: boolean | undefined) => {
    if (isConnected === false) present(PENDING);
  });
  const isPending = state === PENDING;
  useEffect(
    () => (isPending ? reachability.onChange((connected) => onConnection(connected)) : undefined),
    [isPending],
  );

  return { send, state, failure };
}
