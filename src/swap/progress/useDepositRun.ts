import { useEffect, useRef, useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useProgressOverlay } from "@/otherassets/send/confirm/useProgressOverlay";
import { showToast } from "@/otherassets/send/showToast";
import { useOtherAssetsSendFlowStore } from "@/otherassets/store/useOtherAssetsSendFlowStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  gaslessNativeSymbol,
  shouldShowSwapGaslessErrorToast,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import { shouldPinActiveSwapForGaslessStatus } from "../gasless/recovery";
import {
  swapGaslessCooldownKey,
  useSwapGaslessCooldownStore,
} from "../gasless/useSwapGaslessCooldownStore";
import { useSwapGaslessExecution } from "../gasless/useSwapGaslessExecution";
import type { RelayDepositEnd } from "../payment/relayDeposit";
import { tellOfDeposit } from "../payment/tendDeposit";
import { refreshKnownDeposits } from "../payment/useKnownDeposit";
import { useNativeDeposit, type DepositEnd } from "../payment/useNativeDeposit";
import { IN_FLIGHT_STATUSES } from "../relay/gaslessDetail";
import { isUnpaidRelaySwap } from "../relay/order";
import { termsOf } from "./depositTerms";
import { payOrCancel } from "./payOrCancel";
import type { OtherAssetsSwapProgressParams, SwapProgress } from "./useSwapProgress";
import { nativeTermsOf } from "./useSwapWallet";
import { useStatusHandOff } from "./useStatusHandOff";

const SUBMITTED_SHOWN_MS = 5000;

const CODE_MISSING: RelayDepositEnd = {
  kind: "failed",
  title: { key: "common:networkUnstable" },
  mayRetry: true,
};

/** Pays an order's deposit, in whichever way it is to be paid, and gives the order over to the screen that follows it. */
export function useDepositRun(progress: SwapProgress, params: OtherAssetsSwapProgressParams) {
  const { t } = useTranslation();
  const { order, wallet, place, mode, deposit, payment, relay, gasless, tronPair } = progress;
  const { accountName, networkMode, network, privateKey, native } = wallet;
  const { swapId } = params;
  const token = order?.token.toUpperCase() ?? "";
  const isTronForward = mode === "forward" && network === "tron";

  const pin = () => {
    const { addActiveSwapId } = useOtherAssetsStore.getState();
    if (accountName) addActiveSwapId(accountName, networkMode, swapId);
  };
  const execution = useSwapGaslessExecution({
    accountName,
    networkMode,
    order: mode === "forward" ? order : undefined,
    gasless,
    network,
    walletAddress: wallet.address,
    privateKey,
    tokenAddress: tronPair?.address ?? wallet.contract,
    tokenDecimals: tronPair?.decimals,
    chainId: isTronForward && !tronPair ? undefined : wallet.chainId,
    networkAccount: wallet.wallet,
    asset: wallet.asset || undefined,
    onSubmissionMayBeUnknown: pin,
    onSuccessfulTronSubmission: (nonce) => {
      if (!isTronForward || !progress.isDolv) return;
      const key = swapGaslessCooldownKey(networkMode, wallet.address);
      useSwapGaslessCooldownStore.getState().markPendingNonce(key, nonce, swapId);
    },
  });
  const nativeDeposit = useNativeDeposit();
  const overlay = useProgressOverlay({ assetSymbol: token, network: network ?? "ethereum" });

  const shownTerms = termsOf(progress);
  /** With the last word on this screen. Whoever goes on with an earlier try agrees to nothing new. */
  const agreedTerms = useRef<string>(undefined);
  /** "Retry" takes no other terms than these. */
  const [failure, setFailure] = useState<{ terms?: string; detail?: string; mayRetry: boolean }>();
  /** Of the transfer relay's run on this screen. */
  const [relayRun, setRelayRun] = useState({
    isRunning: false,
    isAdmitted: false,
    needsApproval: false,
  });

  const isRunning =
    payment.isPending || nativeDeposit.isRunning || execution.isPending || relayRun.isRunning;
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
  useEffect(() => {
    if (!isFollowed || !accountName || order?.status !== "pending") return;
    useOtherAssetsStore.getState().addActiveSwapId(accountName, networkMode, swapId);
  }, [isFollowed, accountName, networkMode, swapId, order?.status]);

  const submitted = () =>
    showToast("success", t("otherAssets:swap.autoSend.submitted"), {
      visibilityTime: SUBMITTED_SHOWN_MS,
    });

  const payInTokens = async () => {
    const txHash = await payment.execute();
    if (!txHash || !order) return;
    pin();
    void tellOfDeposit(accountName, place, order, txHash);
    openSwapStatus(txHash);
  };

  const showFailure = (title: string, text: string | undefined, mayRetry: boolean) => {
    setFailure({ terms: agreedTerms.current, detail: text ?? title, mayRetry });
    showToast("error", title, { text2: text });
  };

  const endNative = (end: DepositEnd) => {
    if (!order) return;
    switch (end.kind) {
      case "sent":
        submitted();
        pin();
        void tellOfDeposit(accountName, place, order, end.txHash);
        return openSwapStatus(end.txHash);
      case "open":
        return undefined;
      case "failed": {
        const failed = t("otherAssets:swap.autoSend.submitFailed");
        if (!end.mayRetry) return showToast("error", end.text);
        return showFailure(
          end.isWhole ? end.text : failed,
          end.isWhole ? undefined : end.text,
          true,
        );
      }
    }
  };

  const payNatively = async () => {
    const deposit = nativeTermsOf(wallet, order);
    if (!deposit) return;
    setFailure(undefined);
    endNative(await nativeDeposit.pay(deposit));
  };

  const payByForward = async () => {
    if (!order || mode !== "forward" || progress.isTronWaiting) return;
    setFailure(undefined);
    const end = await execution.execute();
    if (!end) return;
    await progress.query.refetch();
    if (end.kind === "failed") {
      const { code } = end.failure;
      if (!shouldShowSwapGaslessErrorToast(code)) return;
      const values = { nativeSymbol: gaslessNativeSymbol(order.chain), token };
      const text2 = t(swapGaslessErrorTranslationKey(code), values);
      showToast("error", t("otherAssets:swap.autoSend.submitFailed"), { text2 });
      return;
    }
    if (end.kind === "uncertain") return;
    const { gasless_status: status, tx_hash: txHash } = end.answer;
    if (shouldPinActiveSwapForGaslessStatus(status)) pin();
    const isOver = status === "failed" && !txHash;
    if (isOver || IN_FLIGHT_STATUSES.includes(status)) openSwapStatus(txHash);
  };

  const endRelayed = (end: RelayDepositEnd) => {
    switch (end.kind) {
      case "sent": {
        pin();
        submitted();
        const { markPendingCompleted, hidePending } = useOtherAssetsSendFlowStore.getState();
        return markPendingCompleted(() => {
          hidePending();
          replaceBelowOverlay(end.txHash);
        });
      }
      case "open":
        return overlay.hide();
      case "changed":
        overlay.hide();
        // An order from the form keeps to the fee that was read there, and its screen says so.
        if (!relay.isFromForm) {
          showToast("warning", t("otherAssets:swap.nvtGas.errors.changed"));
        }
        return undefined;
      case "failed": {
        overlay.hide();
        const { title, text, mayRetry } = end;
        showFailure(t(title.key, title.values), text && t(text.key, text.values), mayRetry);
        void progress.query.refetch();
      }
    }
  };

  const payThroughRelay = async () => {
    if (!order || !accountName || !network || network === "tron" || !privateKey) return;
    const { asset, fee, path } = relay;
    const isOffered = path === "first" || path === "subsequent";
    const terms =
      asset && fee !== undefined && isOffered
        ? { asset, fee, isFirst: path === "first" }
        : undefined;
    const isSaved = deposit.state === "open" && deposit.method === "relay" && deposit.isSaved;
    if (!terms && !isSaved) return;
    setFailure(undefined);
    setRelayRun({ isRunning: true, isAdmitted: false, needsApproval: false });
    overlay.show({ step: 0, approving: terms?.isFirst, preparingGasSubsidy: terms?.isFirst });
    const code = await import("../payment/relayDeposit").catch(() => undefined);
    const end =
      (await code?.payThroughTransferRelay({
        accountName,
        place: { ...place, network },
        order,
        privateKey,
        nativeSymbol: native?.symbol ?? "",
        // It may end at any moment: then the user confirms what a new one costs.
        terms: isSaved ? undefined : terms,
        onStage: overlay.show,
        onAdmitted: () => setRelayRun((run) => ({ ...run, isAdmitted: true })),
      })) ?? CODE_MISSING;
    await refreshKnownDeposits();
    const needsApproval = end.kind === "open" && end.needsApproval;
    setRelayRun((run) => ({ ...run, isRunning: false, needsApproval }));
    endRelayed(end);
  };

  const isOpen = deposit.state === "open";
  /** It is saved before it leaves; as long as this first run lasts, nothing about it is unclear. */
  const [isFirstRun, setIsFirstRun] = useState(false);
  const ROADS = {
    token: payInTokens,
    native: payNatively,
    forward: payByForward,
    relay: payThroughRelay,
  };
  const pay = () => {
    if (!isOpen) agreedTerms.current = shownTerms;
    setIsFirstRun(!isOpen);
    if (mode) void payOrCancel({ orderId: swapId, what: "pay" }, ROADS[mode]);
  };

  const isRelayOpen = isOpen && deposit.method === "relay";
  return {
    pay,
    execution,
    isRunning,
    /** As it was last signed for. */
    nativeFee: nativeDeposit.fee,
    failure: isOpen || isPaid || failure?.terms !== shownTerms ? undefined : failure,
    /** The same bytes go out again, and nothing else. */
    canCheckStatus: isOpen && !isRelayOpen && !(isFirstRun && isRunning),
    relayRun: {
      ...relayRun,
      isOpen: isRelayOpen,
      /** The saved request can go on from here. */
      canResume: isRelayOpen && deposit.isSaved && (!relayRun.isAdmitted || relayRun.needsApproval),
    },
    isInFlight,
  };
}

export type DepositRun = ReturnType<typeof useDepositRun>;
