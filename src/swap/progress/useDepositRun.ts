import { useEffect, useRef, useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useProgressOverlay } from "@/otherassets/send/confirm/useProgressOverlay";
import { showToast } from "@/otherassets/send/showToast";
import { useOtherAssetsSendFlowStore } from "@/otherassets/store/useOtherAssetsSendFlowStore";
import { shouldPinActiveSwapForGaslessStatus } from "../gasless/recovery";
import {
  swapGaslessCooldownKey,
  useSwapGaslessCooldownStore,
} from "../gasless/useSwapGaslessCooldownStore";
import { useSwapGaslessExecution } from "../gasless/useSwapGaslessExecution";
import { IN_FLIGHT_STATUSES } from "../relay/gaslessDetail";
import { isUnpaidRelaySwap } from "../relay/order";
import { termsOf } from "./depositTerms";
import { viewOf } from "./depositView";
import { payDeposit, pinActiveSwap } from "./payDeposit";
import type { OtherAssetsSwapProgressParams, SwapProgress } from "./useSwapProgress";
import { useStatusHandOff } from "./useStatusHandOff";

type Run = {
  isRunning: boolean;
  /**
   * Whether this run started the deposit. Until the run ends, the deposit's outcome must not be shown as unknown, even
   * though the payment is already saved.
   */
  isFirst: boolean;
  /** The transfer relay has accepted the transfer. */
  isAdmitted: boolean;
  needsApproval: boolean;
  /** "Retry" is only offered as long as the terms are the same. */
  failure?: { terms?: string; detail?: string };
};

/** Pays an order's deposit, then hands the order over to its status screen. */
export function useDepositRun(progress: SwapProgress, params: OtherAssetsSwapProgressParams) {
  const { t } = useTranslation();
  const { order, wallet, place, mode, deposit, payment, gasless, tronPair } = progress;
  const { accountName, networkMode, network } = wallet;
  const { swapId } = params;
  const isTronForward = mode === "forward" && network === "tron";

  const execution = useSwapGaslessExecution({
    accountName,
    networkMode,
    order: mode === "forward" ? order : undefined,
    gasless,
    network,
    walletAddress: wallet.address,
    privateKey: wallet.privateKey,
    tokenAddress: tronPair?.address ?? wallet.contract,
    tokenDecimals: tronPair?.decimals,
    chainId: isTronForward && !tronPair ? undefined : wallet.chainId,
    networkAccount: wallet.wallet,
    asset: wallet.asset || undefined,
    onSubmissionMayBeUnknown: () => pinActiveSwap(accountName, place),
    onSuccessfulTronSubmission: (nonce) => {
      if (!isTronForward || !progress.isDolv) return;
      const key = swapGaslessCooldownKey(networkMode, wallet.address);
      useSwapGaslessCooldownStore.getState().markPendingNonce(key, nonce, swapId);
    },
  });
  const overlay = useProgressOverlay({
    assetSymbol: order?.token.toUpperCase() ?? "",
    network: network ?? "ethereum",
  });

  const shownTerms = termsOf(progress);
  /**
   * What the user agreed to with the final confirmation on this screen. Resuming an earlier attempt doesn't change it.
   */
  const agreedTerms = useRef<string>(undefined);
  /** As calculated for the last attempt. */
  const [nativeFee, setNativeFee] = useState<bigint>();
  const [run, setRun] = useState<Run>({
    isRunning: false,
    isFirst: false,
    isAdmitted: false,
    needsApproval: false,
  });
  const change = (changes: Partial<Run>) => setRun((last) => ({ ...last, ...changes }));

  const isRunning = run.isRunning || payment.isPending || execution.isPending;
  const isInFlight = mode === "forward" && IN_FLIGHT_STATUSES.includes(gasless?.status);
  const isPaid =
    order !== undefined &&
    (!!order.source_tx_hash ||
      order.status !== "pending" ||
      isInFlight ||
      deposit.state === "sent");
  const sentHash = deposit.state === "sent" ? deposit.txHash : undefined;
  const { openSwapStatus, replaceBelowOverlay } = useStatusHandOff(
    {
      swapId,
      nvtIdentifier: params.nvtIdentifier ?? order?.nvt_identifier,
      nvtSymbol: params.nvtSymbol,
      returnTo: params.returnTo,
    },
    { isDue: isPaid && !isRunning, txHash: sentHash ?? (order?.source_tx_hash || undefined) },
  );

  // The order stays among the account's active swaps while it still needs to be paid or its deposit may still arrive.
  const isFollowed =
    isUnpaidRelaySwap(order) ||
    deposit.state === "unknown" ||
    deposit.state === "sent" ||
    (mode === "forward" && shouldPinActiveSwapForGaslessStatus(gasless?.status));
  const isPending = order?.status === "pending";
  useEffect(() => {
    if (isFollowed && isPending) pinActiveSwap(accountName, place);
  }, [isFollowed, isPending, accountName, place]);

  const isOutcomeUnknown = deposit.state === "unknown";
  const pay = async () => {
    if (!isOutcomeUnknown) agreedTerms.current = shownTerms;
    setRun({
      isRunning: true,
      isFirst: !isOutcomeUnknown,
      isAdmitted: false,
      needsApproval: false,
    });
    const steps = {
      payInTokens: payment.execute,
      forward: execution.execute,
      readOrder: progress.query.refetch,
    };
    const result = await payDeposit(progress, steps, {
      onStage: overlay.show,
      onSubmitted: () => change({ isAdmitted: true }),
      onFee: setNativeFee,
    });
    change({
      isRunning: false,
      needsApproval: result.kind === "unknown" && result.needsApproval === true,
    });

    const { toast, retry, status } = viewOf(t, result);
    if (!status) overlay.hide();
    if (retry) change({ failure: { terms: agreedTerms.current, detail: retry.reason } });
    if (toast) showToast(...toast);
    if (!status) return;
    if (mode !== "relay") return openSwapStatus(status.txHash);
    // Lets the progress page finish its stages first.
    const { markPendingCompleted, hidePending } = useOtherAssetsSendFlowStore.getState();
    markPendingCompleted(() => {
      hidePending();
      replaceBelowOverlay(status.txHash);
    });
  };

  const isRelayOutcomeUnknown = isOutcomeUnknown && deposit.method === "relay";
  const { failure, isFirst, isAdmitted, needsApproval } = run;
  return {
    pay: () => void pay(),
    execution,
    isRunning,
    nativeFee,
    /** Nothing was paid, and the user can try again. */
    failure: isOutcomeUnknown || isPaid || failure?.terms !== shownTerms ? undefined : failure,
    /** Whether the user can check on the deposit. That resumes the same payment and never starts a new one. */
    canCheckStatus: isOutcomeUnknown && !isRelayOutcomeUnknown && !(isFirst && isRunning),
    relayRun: {
      isOutcomeUnknown: isRelayOutcomeUnknown,
      needsApproval,
      /** This device can resume the saved request. */
      canResume: isRelayOutcomeUnknown && deposit.isSaved && (!isAdmitted || needsApproval),
    },
    isInFlight,
  };
}

export type DepositRun = ReturnType<typeof useDepositRun>;
