import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { isEarlierPayment } from "@/otherassets/kept/earlierPayment";
import type { TransferOutcome } from "@/otherassets/kept/runTransfer";
import { FeeIncreasedError } from "@/otherassets/transfers/plannedTransfer";
import { coinsOfWei } from "../history/vexaRow";
import { problemOf, type Reason, type VexaPaymentProblem } from "./paymentFailure";
import { vexaTransferFeeKey } from "./useVexaFees";
import {
  type VexaTransactionResultParams,
  type VexaTransactionSummaryParams,
  type VexaTransfer,
} from "./vexaTransfer";

type Payment = {
  params: VexaTransactionSummaryParams;
  transfer: VexaTransfer;
  accountName: string | undefined;
  /** Undefined until the vault has released it. */
  privateKey: string | undefined;
  nativeSymbol: string;
  /** The fee that the summary shows, in wei. Undefined while unknown. */
  shownFee: string | undefined;
  /** An earlier attempt has been signed and saved. */
  isKept: boolean;
};

/** Why this screen can't make the payment anymore. */
type BlockReason =
  | "wallet:sendProgress.gaslessAlreadyExecuted"
  | "wallet:sendProgress.nonceConflictUnconfirmed";

/** Nothing was signed, and the user has to confirm the current fee. */
type FeeHint = "otherAssets:send.bitcoinFeeRisen" | "otherAssets:swap.nvtGas.errors.changed";

const ALREADY_EXECUTED = "wallet:sendProgress.gaslessAlreadyExecuted";

/** Runs a layer-2 payment for its summary screen, one at a time, and reports its status. */
export function useVexaPayment(payment: Payment) {
  const { t } = useTranslation();
  const cache = useQueryClient();
  const isRunning = useRef(false);
  const [status, setStatus] = useState<TaskExecutionState>(TaskExecutionState.IDLE);
  const [step, setStep] = useState(0);
  const [problem, setProblem] = useState<VexaPaymentProblem>();
  const [result, setResult] = useState<VexaTransactionResultParams>();
  const [blockReason, setBlockReason] = useState<BlockReason>();
  const [feeHint, setFeeHint] = useState<FeeHint>();
  const confirmedFee = useRef<string>(undefined);
  /** Remembers the fee that the user confirmed, since the summary may change while they enter their passcode. */
  const confirmFee = async () => {
    confirmedFee.current = payment.shownFee;
    return true;
  };

  const reasonText = (reason: Reason) => ("key" in reason ? t(reason.key) : reason.message);
  const show = (type: "error" | "warning", text1: string, text2?: string) => {
    const bottomOffset = DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID;
    toast.show({ type, position: "bottom", text1, text2, bottomOffset });
  };
  const isToken = payment.params.mode === "token";

  const fail = (outcome: Exclude<TransferOutcome, { kind: "sent" }>) => {
    console.warn("Failed to send Vexa transaction", outcome.kind);
    if (outcome.kind === "stopped" && outcome.error instanceof FeeIncreasedError) {
      const isFeeKnown = confirmedFee.current !== undefined;
      setFeeHint(
        `otherAssets:${isFeeKnown ? "send.bitcoinFeeRisen" : "swap.nvtGas.errors.changed"}`,
      );
      setStatus(TaskExecutionState.IDLE);
      return;
    }
    const found = problemOf(outcome, isToken);
    const message = reasonText(found.reason);
    if (found.isFinal) setBlockReason("wallet:sendProgress.nonceConflictUnconfirmed");
    if (!found.isOutcomeUnknown && isToken)
      show("error", t("vexa:tokenDetail.sendFailed"), message);
    else if (!found.isOutcomeUnknown) show("error", message);
    setProblem(found);
    setStatus(TaskExecutionState.ERROR);
  };

  const succeed = ({ id, fee }: Extract<TransferOutcome, { kind: "sent" }>) => {
    const { params, transfer, nativeSymbol } = payment;
    if (isToken) {
      for (const name of [QUERY_KEYS.VEXA_TOKEN_BALANCES, QUERY_KEYS.VEXA_TOKEN_TRANSFERS]) {
        void cache.invalidateQueries({ queryKey: [name] });
      }
    }
    setResult({
      txHash: id,
      networkMode: transfer.networkMode,
      assetSymbol: params.mode === "token" ? params.tokenSymbol : nativeSymbol,
      amount: params.amount,
      fromAddress: transfer.from,
      toAddress: transfer.to,
      estimatedFee: `${coinsOfWei(fee)} ${nativeSymbol}`,
      nativeSymbol,
      timestamp: Date.now(),
    });
    setStatus(TaskExecutionState.SUCCESS);
  };

  const pay = async () => {
    const { accountName, privateKey, transfer, isKept } = payment;
    if (isRunning.current) return;
    if (!accountName || !privateKey) return show("error", t("vexa:send.accountUnavailable"));
    if (blockReason === "wallet:sendProgress.nonceConflictUnconfirmed")
      return show("error", t(blockReason));
    if (blockReason) return show("warning", t(blockReason));
    isRunning.current = true;
    setProblem(undefined);
    setFeeHint(undefined);
    setStep(isKept ? 1 : 0);
    setStatus(TaskExecutionState.PENDING);
    try {
      const { payVexa } = await import("./payVexa");
      const outcome = await payVexa(transfer, {
        accountName,
        privateKey,
        shownFee: confirmedFee.current,
        onStep: setStep,
        onNewFee: (fee) => cache.setQueryData(vexaTransferFeeKey(transfer), fee),
      });
      if (outcome.kind !== "sent") return fail(outcome);
      if (!isEarlierPayment(outcome)) return succeed(outcome);
      setBlockReason(ALREADY_EXECUTED);
      show("warning", t(ALREADY_EXECUTED));
      setStatus(TaskExecutionState.IDLE);
    } catch (error) {
      // `payVexa` never rejects, so it must be its code that couldn't be loaded.
      fail({ kind: "stopped", error });
    } finally {
      isRunning.current = false;
    }
    return undefined;
  };

  return {
    pay,
    confirmFee,
    status,
    step,
    problem: problem && { ...problem, message: reasonText(problem.reason) },
    result,
    blockReason,
    feeHint,
    reset: () => setStatus(TaskExecutionState.IDLE),
  };
}
