import { StackActions, useNavigation } from "@react-navigation/native";
import type { TextKey, TextValues } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { showToast } from "@/otherassets/send/showToast";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { thorchainBannerId } from "../../relay/bannerIds";
import { runOrderAction } from "../../progress/runOrderAction";
import { depositOfOrder } from "../deposit/depositRecords";
import { isDepositRunning, UNKNOWN_OUTCOME } from "../deposit/reportDeposit";
import { useThorchainDepositStore } from "../deposit/useThorchainDepositStore";
import { getThorchainOrder } from "../relay/thorchainClient";
import { thorchainErrorCode, thorchainResponseStatus } from "../relay/thorchainErrors";
import { isThorchainSell, thorchainCoinSymbol, type ThorchainOrder } from "../relay/thorchainOrder";
import { useCancelThorchainOrder } from "../relay/thorchainQueries";
import { applyThorchainOrder, refreshThorchainQueries } from "../relay/thorchainQueryKeys";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import type { ThorchainOrderView } from "./useThorchainOrderView";

/** Adds the payment's hash to the order, since the relay may not know about the payment yet. */
function withPayment(order: ThorchainOrder, isSell: boolean, txHash: string): ThorchainOrder {
  const { legs } = order;
  if (isSell) {
    const hash = legs?.nvt?.source_tx_hash || txHash;
    return { ...order, legs: { ...legs, nvt: { ...legs?.nvt, source_tx_hash: hash } } };
  }
  const attempts = legs?.thorchain ?? [];
  const last = { ...attempts.at(-1) };
  last.deposit_tx_hash ||= txHash;
  return { ...order, legs: { ...legs, thorchain: [...attempts.slice(0, -1), last] } };
}

/** Pays or cancels an order. */
export function useThorchainActions(view: ThorchainOrderView) {
  const { t } = useTranslation();
  const confirm = useConfirm();
  const navigation = useNavigation();
  const goHome = useGoHome();
  const networkMode = useCurrentAccountNetworkMode();
  const accountName = useCurrentAccount()?.name ?? "";
  const { order, signer, isOutcomeUnknown } = view;
  const isSell = order !== undefined && isThorchainSell(order);
  const cancellation = useCancelThorchainOrder(networkMode);

  const showMessage = (key: TextKey, values?: TextValues) =>
    showToast(
      // A payment that may still go through isn't a failure.
      key === UNKNOWN_OUTCOME ? "info" : "error",
      t(key, { token: order && thorchainCoinSymbol(order), ...values }),
    );

  const finish = (txHash: string) => {
    if (!order) return;
    applyThorchainOrder(networkMode, withPayment(order, isSell, txHash));
    view.setIsSubmitted(true);
    showToast("success", t("otherAssets:swap.autoSend.submitted"));
  };

  const pay = async () => {
    if (!order || (!isOutcomeUnknown && view.secondsLeft === 0))
      return showMessage("trade:form.errors.quoteExpired");
    if (isSell) {
      const paid = await view.payment.execute();
      if (paid && "txHash" in paid) return finish(paid.txHash);
      return showMessage(paid?.errorKey ?? UNKNOWN_OUTCOME);
    }
    if (!isOutcomeUnknown && view.gas.failure)
      return showMessage(view.gas.failure.key, view.gas.failure.values);
    const paid = await view.deposit.execute(view.gas.fee);
    if (!paid) return undefined;
    // The fee may have risen, so the next attempt needs the current one.
    if ("failure" in paid) view.gas.renew();
    return "txHash" in paid
      ? finish(paid.txHash)
      : showMessage(paid.failure.key, paid.failure.values);
  };

  const unlist = (orderId: string) => {
    const { removeActiveSwapId } = useOtherAssetsStore.getState();
    removeActiveSwapId(accountName, networkMode, thorchainBannerId(orderId));
  };
  const applyCancelled = (answer: ThorchainOrder) => {
    applyThorchainOrder(networkMode, answer);
    if (answer.status !== "cancelled") return;
    unlist(answer.id);
    showToast("success", t("trade:orders.status.cancelled"));
  };

  /** Reads the current state, since the rendered one may be out of date. */
  const mayBePaid = (orderId: string) =>
    isSell
      ? !view.payment.canCancel()
      : !useThorchainDepositStore.persist.hasLoaded() ||
        isDepositRunning(orderId) ||
        depositOfOrder(orderId) !== undefined;

  const cancel = async () => {
    if (!order || !signer) return;
    const { id: orderId } = order;
    if (mayBePaid(orderId)) return showMessage("otherAssets:swap.cancel.failed");
    view.setIsCancelling(true);
    try {
      applyCancelled(await cancellation.mutateAsync({ signer, orderId }));
    } catch (error) {
      const [status, code] = [thorchainResponseStatus(error), thorchainErrorCode(error)];
      if (status === 409 || code === "not_cancellable") {
        const fresh = await getThorchainOrder(networkMode, signer, orderId).catch(() => undefined);
        if (fresh) applyCancelled(fresh);
      } else if (status === 404 || code === "not_found") {
        useThorchainOrderCacheStore.getState().remove(networkMode, orderId);
        unlist(orderId);
        void refreshThorchainQueries();
        // The order doesn't exist anymore, so there's no page to come back to.
        navigation.dispatch(StackActions.popTo("trade"));
      } else {
        const isUnavailable = code === "unavailable";
        showMessage(
          isUnavailable ? "trade:form.errors.pairUnavailable" : "otherAssets:swap.cancel.failed",
        );
      }
    } finally {
      view.setIsCancelling(false);
    }
  };

  const askToCancel = async () => {
    const isConfirmed = await confirm({
      title: t("otherAssets:swap.cancel.confirmTitle"),
      message: t("otherAssets:swap.cancel.confirmMessage"),
      cancelText: t("otherAssets:swap.cancel.confirmDismiss"),
      confirmText: t("otherAssets:swap.cancel.confirmProceed"),
      destructive: true,
    });
    if (isConfirmed) await cancel();
  };

  const orderId = order?.id ?? "";
  return {
    pay: () => runOrderAction({ orderId, what: "pay" }, pay),
    askToCancel: async () => {
      const isDone = await runOrderAction({ orderId, what: "cancel" }, askToCancel);
      if (!isDone) showMessage("otherAssets:swap.cancel.failed");
    },
    leave: () => goHome(),
  };
}
