/*
 * Runs one token payment from the user's last word to the receipt. `send` asks the errand's check
 * first, then fixes the fee, opens the progress page and triggers the transfer sequence; a retry
 * from that page takes the same path. The agreed fee is the state that ties tries together: it
 * overrides the incoming fee until a refusal or an already executed payment clears it. Failures
 * are reported in `onError`, and success refreshes the tokens before the errand is told.
 */
import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { toCoins, toSubUnits } from "@/base/amounts/kelv";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { isTimeoutError } from "@/base/failures/timeout";
import { useTranslation } from "@/i18n/useTranslation";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import {
  showPaymentFailure,
  warnOfEarlierPayment,
} from "../../payment/confirm/paymentFailureToast";
import type { PaymentSentParams } from "../../payment/confirm/paymentSent";
import { AlreadyPaid } from "../../payment/makeSignSend";
import { useProgressPage } from "../../payment/confirm/useProgressPage";
import { refreshTokens } from "../tokenQueries";
import { useNVTTransferSequence } from "../tokenSequences";
import { useNvtGasFeeStore } from "../useNvtGasFeeStore";
import type { PaymentErrand } from "./paymentErrand";
import { tokenPaymentTexts, type NvtSendSummaryParams, type TokenFee } from "./tokenPaymentParams";

/** Time for the node to take the payment into balances and history. */
const REFRESH_AFTER_MS = 3000;

/** Pays in tokens, and follows the payment on the progress page. */
export function useTokenSend(
  payment: NvtSendSummaryParams,
  account: DAZAccount,
  feeBefore: TokenFee,
  errand: PaymentErrand,
) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const networkMode = accountNetworkMode(account);
  const { shortAddress = "" } = account;
  const { identifier, symbol, unitScale, amountSubUnit, recipient, memo } = payment;
  /** What the user has agreed to. Another try must not change it, whatever has become of his balances. */
  const [agreedFee, setAgreedFee] = useState<TokenFee>();
  // Before agreement the fee follows the caller's choice; afterwards changes to `feeBefore` are
  // ignored.
  const fee = agreedFee ?? feeBefore;
  // Built from the fixed fee, so a retry asks for the same transfer as the first try. The fee is
  // in sub-units of the token or of KELV, depending on `gasless`.
  const request = {
    identifier,
    recipients: [{ amount: amountSubUnit, recipient }],
    memo,
    gasless: fee.isInToken,
    fee: fee.isInToken ? fee.fixedFee : toSubUnits(fee.defaultGasFee),
  };
  const texts = tokenPaymentTexts(payment, fee);
  // Lets a newer `send` overrule one that is still waiting for its check.
  const attempts = useLatestOnly();
  const [isBeingChecked, setIsBeingChecked] = useState(false);
  /** What the last check had against the payment. */
  const [refusal, setRefusal] = useState<string>();

  const sequence = useNVTTransferSequence({
    onBeforeMake: errand.onBeforeMake,
    onBeforeSign: errand.onBeforeSign,
    onBeforeSend: errand.onBeforeSend,
    keeper: errand.keeper,
    onSuccess: (result) => {
      const { txHash } = result.sendResult;
      // Only a fee paid in the token is remembered, together with the symbol and scale needed to
      // show it later.
      if (fee.isInToken) {
        const paid = { feeSubUnit: fee.fixedFee, symbol, unitScale };
        void useNvtGasFeeStore
          .getState()
          .remember({ ...paid, networkMode, accountAddress: shortAddress, txHash });
      }
      // The timer isn't tied to the screen, so the refresh also happens if the user has left by
      // then.
      setTimeout(refreshTokens, REFRESH_AFTER_MS);
      errand.onPaid?.(result);
    },
    // This callback uses `progress`, which is declared further down. That works because it runs
    // only after the render has finished.
    onError: (error, isOutcomeOpen) => {
      if (error instanceof AlreadyPaid) {
        progress.close();
        // The earlier payment went through, so its fee must not bind the next one.
        setAgreedFee(undefined);
        return warnOfEarlierPayment(t("sendProgress.gaslessAlreadyExecuted"));
      }
      // The payment may still go through, so no failure is announced.
      if (isOutcomeOpen) return;
      const reason = isTimeoutError(error) ? t("sendProgress.networkTimeout") : error.message;
      showPaymentFailure(t("nvt.sendFailed"), reason);
    },
  });
  const { apiState, data, error } = sequence;
  const paidFee = data?.signed.fee;
  const sent =
    paidFee &&
    tokenPaymentTexts(payment, {
      isInToken: paidFee.isInToken,
      fixedFee: paidFee.subUnits,
      defaultGasFee: toCoins(paidFee.subUnits),
    });

  const screen = payment.returnTo ?? "wallet";
  // Before there is a result, the receipt has no timestamp or transaction id.
  const receipt: PaymentSentParams = {
    displayAmount: texts.amount,
    displaySymbol: symbol,
    displayGasFee: sent?.fee ?? texts.fee,
    fromAddress: shortAddress,
    toAddress: recipient,
    timestamp: data?.sendResult.timestamp,
    txId: data?.sendResult.txHash,
    networkMode,
    recipientChainType: "KELV",
    status: apiState,
    returnTo: { kind: "home", screen },
  };
  // On another try the page answers at once, though the check comes first.
  const shown = isBeingChecked
    ? { ...sequence, apiState: TaskExecutionState.PENDING, currentStep: 0 }
    : sequence;
  const progress = useProgressPage(shown, {
    receipt,
    // An errand's own checks tell in their failure what speaks against the payment.
    reason: payment.chooseFee && !isTimeoutError(error) ? error?.message : undefined,
    onRetry: () => void send(),
    // The sequence is reset before navigating, so that the finished or failed attempt doesn't
    // linger in its state.
    onLeave: () => {
      sequence.reset();
      navigation.navigate("home", { screen }, { pop: true });
    },
  });

  const send = async () => {
    const isWanted = attempts.begin();
    // An open earlier try skips the check. Its payment may already have lowered the balances, and
    // a refusal would then block sending the same one again.
    if (errand.check && !(await sequence.hasOpen(request))) {
      setIsBeingChecked(true);
      const reason = await errand.check();
      // A newer call has taken over and manages the state from here, so this one must not touch
      // it.
      if (!isWanted()) return;
      setIsBeingChecked(false);
      setRefusal(reason);
      if (reason) {
        // Whatever an earlier try has left doesn't stand in the way of the next one.
        sequence.reset();
        // The next try then takes the fee that is current at that time.
        setAgreedFee(undefined);
        progress.close();
        return;
      }
    }
    // `request` was built from this same `fee` in this render, so what is fixed here is also what
    // is sent.
    setAgreedFee(fee);
    progress.open();
    sequence.trigger(request);
  };

  // Without a check in the errand this yields undefined, which clears an earlier refusal.
  const recheck = async () => setRefusal(await errand.check?.());
  return { send, recheck, texts, refusal, isStarted: apiState !== TaskExecutionState.IDLE };
}
