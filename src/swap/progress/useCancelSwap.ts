import { useNavigation } from "@react-navigation/native";
import { onlineManager } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { showToast } from "@/otherassets/send/showToast";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { isSwapGaslessGasPaymentMethod } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import { getSwapCancel } from "../relay/swapRelayClient";
import { signerOnChain } from "../relay/walletSigner";
import { canCancelSwapSnapshot } from "../gasless/recovery";
import { readKnownDeposit } from "../payment/knownDeposit";
import { runOrderAction } from "./runOrderAction";
import type { DepositRun } from "./useDepositRun";
import type { SwapProgress } from "./useSwapProgress";

/** Cancels an order that hasn't been paid. */
export function useCancelSwap(progress: SwapProgress, { execution, isRunning }: DepositRun) {
  const { t } = useTranslation("otherAssets");
  const confirm = useConfirm();
  const navigation = useNavigation();
  const [isCancelling, setIsCancelling] = useState(false);
  const { order, query, place, wallet, payment, mode, gasless, deposit } = progress;
  const { accountName, networkMode } = wallet;
  const submissionMayBeUnknown = progress.pollOnly || execution.submissionMayBeUnknown;

  const mayCancel = (snapshot: SwapOrder | undefined, detail = snapshot?.gasless) =>
    (mode !== "token" || payment.canCancel()) &&
    canCancelSwapSnapshot({
      order: snapshot,
      isGasless: mode === "forward" || isSwapGaslessGasPaymentMethod(snapshot?.gas_payment_method),
      gasless: detail,
      submissionMayBeUnknown,
    });
  const isAllowed =
    deposit.state === "none" && !isRunning && !progress.isExpired && mayCancel(order, gasless);

  /** Resolves to false if the order wasn't canceled. Shows its own error. */
  const cancel = async (): Promise<boolean> => {
    if (isRunning || isCancelling) return false;
    setIsCancelling(true);
    try {
      // Otherwise, the refetch would wait for a connection, and the order would be canceled as soon as there is one.
      if (!onlineManager.isOnline()) throw new Error("No connection");
      const { data } = await query.refetch({ throwOnError: true });
      const isUnpaid = (await readKnownDeposit(place)).state === "none";
      if (!isUnpaid || !mayCancel(data?.order)) throw new Error("Swap is no longer cancellable");
      const signer = await signerOnChain(accountName, order?.chain);
      const { ok, cancelled } = await getSwapCancel(networkMode, place.swapId, signer);
      if (!ok || !cancelled) throw new Error("Swap cancellation was not confirmed");
      const { setGaslessSwapPollOnly } = useOtherAssetsStore.getState();
      setGaslessSwapPollOnly(accountName, networkMode, place.swapId, false);
      await query.refetch();
      return true;
    } catch {
      showToast("error", t("swap.cancel.failed"));
      return false;
    } finally {
      setIsCancelling(false);
    }
  };

  /**
   * Runs `run`, and keeps the order from being paid until it has finished. If the order is already being paid, shows an
   * error instead.
   */
  const unlessPaying = async (run: () => Promise<void>) => {
    const isDone = await runOrderAction({ orderId: place.swapId, what: "cancel" }, run);
    if (!isDone) showToast("error", t("swap.cancel.failed"));
  };

  return {
    isAllowed,
    isCancelling,
    ask: () =>
      unlessPaying(async () => {
        const isConfirmed = await confirm({
          title: t("swap.cancel.confirmTitle"),
          message: t("swap.cancel.confirmMessage"),
          cancelText: t("swap.cancel.confirmDismiss"),
          confirmText: t("swap.cancel.confirmProceed"),
          destructive: true,
        });
        if (isConfirmed) await cancel();
      }),
    /** For a relay request that can't be repaired: cancels the order and opens the form for a new one. */
    rebuild: () =>
      unlessPaying(async () => {
        if (!isAllowed || !(await cancel())) return;
        const { identifier } = progress.sides;
        navigation.navigate("trade", { initialAssetId: identifier || undefined });
      }),
  };
}
