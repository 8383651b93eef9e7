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
  /** It is saved before it leaves; as long as this first run lasts, nothing about it is unclear. */
  isFirst: boolean;
  /** The transfer relay has it. */
  isAdmitted: boolean;
  needsApproval: boolean;
  /** "Retry" takes no other terms than these. */
  failure?: { terms?: string; detail?: string };
};

/** Pays an order's deposit, and gives the order over to the screen that follows it. */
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
  /** With the last word on this screen. Whoever goes on with an earlier try agrees to nothing new. */
  const agreedTerms = useRef<string>(undefined);
  /** As it was last signed for. */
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

  // It stays among the account's running swaps as long as something is to be done or to come.
  const isFollowed =
    isUnpaidRelaySwap(order) ||
    deposit.state === "open" ||
    deposit.state === "sent" ||
    (mode === "forward" && shouldPinActiveSwapForGaslessStatus(gasless?.status));
  const isPending = order?.status === "pending";
  useEffect(() => {
    if (isFollowed && isPending) pinActiveSwap(accountName, place);
  }, [isFollowed, isPending, accountName, place]);

  const isOutcomeUnknown = deposit.state === "open";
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
      needsApproval: result.kind === "open" && result.needsApproval === true,
    });

    const { toast, retry, status } = viewOf(t, result);
    if (!status) overlay.hide();
    if (retry) change({ failure: { terms: agreedTerms.current, detail: retry.reason } });
    if (toast) showToast(...toast);
    if (!status) return;
    if (mode !== "relay") return openSwapStatus(status.txHash);
    // Its stages come to their end first.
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
    /** Nothing of it was paid, and it can be tried again. */
    failure: isOutcomeUnknown || isPaid || failure?.terms !== shownTerms ? undefined : failure,
    /** The same bytes go out again, and nothing else. */
    canCheckStatus: isOutcomeUnknown && !isRelayOutcomeUnknown && !(isFirst && isRunning),
    relayRun: {
      isOutcomeUnknown: isRelayOutcomeUnknown,
      needsApproval,
      /** The saved request can go on from here. */
      canResume: isRelayOutcomeUnknown && deposit.isSaved && (!isAdmitted || needsApproval),
    },
    isInFlight,
  };
}

export type DepositRun = ReturnType<typeof useDepositRun>;
