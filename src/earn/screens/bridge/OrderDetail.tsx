import { bn } from "@/base/amounts/decimal";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { type BridgeOrderRecord, mayCancel, mayContinue } from "../../bridge/order";
import type { useBridgeHistory } from "../../bridge/useBridgeHistory";
import type { VexaBridge } from "../../bridge/useVexaBridgeV2";
import { LARGE_ORDER_THRESHOLD } from "../../contracts/terms";
import { Card, ValueRow } from "../components/Card";
import { TradeButton } from "../components/TradeButton";
import { BridgeFlow } from "./BridgeFlow";
import { BridgeProgressSteps } from "./BridgeProgressSteps";
import { AddressRow } from "./AddressRow";
import { CloseButton } from "./CloseButton";
import { directionText, sourceSymbol, statusDisplay } from "./orderDisplay";
import { useBridgeLinks } from "./useBridgeLinks";

type Props = {
  order: BridgeOrderRecord;
  isPending: boolean;
  history: ReturnType<typeof useBridgeHistory>;
  bridge: VexaBridge;
  onContinue: () => void;
  onClose: () => void;
  /** Called when the refund has succeeded, whatever the screen shows by then. */
  onCancelled: () => void;
};

export function OrderDetail(props: Props) {
  const { order, isPending, history, bridge, onContinue, onClose, onCancelled } = props;
  const { t } = useTranslation("tradeAndEarn");
  const confirm = useConfirm();
  const { showWhole, explore } = useBridgeLinks();
  const kelvAccount = useCurrentAccount();
  const { orderId, direction, amount, depositTxHash, txHash } = order;
  const isKelv = direction === "KELV_TO_WKELV";
  const symbol = sourceSymbol(direction);
  const status = statusDisplay(t, order, isPending);

  const cancel = async () => {
    const warning = t("bridge.v2.cancelOrderDepositWarning");
    const message = t("bridge.v2.cancelOrderMsg");
    const isSure = await confirm({
      title: t("bridge.v2.cancelOrderTitle"),
      message: depositTxHash || isPending ? `${message}\n\n${warning}` : message,
      cancelText: t("bridge.v2.keepOrder"),
      confirmText: t("bridge.v2.cancelOrder"),
      destructive: true,
    });
    if (!isSure) return undefined;
    const result = await bridge.refundOrder(orderId);
    if (result.kind === "done") return onCancelled();
    // If this fails, the order keeps its old status for now, and polling continues.
    await history.refreshOrder(orderId).catch(() => undefined);
    return undefined;
  };
  const remove = async () => {
    const isSure = await confirm({
      title: t("bridge.v2.removeTitle"),
      message: t("bridge.v2.removeMsg"),
      cancelText: t("bridge.v2.keep"),
      confirmText: t("bridge.v2.remove"),
      destructive: true,
    });
    if (!isSure) return;
    history.removeOrder(orderId);
    onClose();
  };
  return (
    <>
      <Card
        title={
          orderId.startsWith("kelv-")
            ? t("bridge.v2.kelvDepositTitle")
            : t("bridge.v2.orderNumber", { id: orderId })
        }
        aside={<CloseButton onPress={onClose} />}
      >
        <BridgeProgressSteps order={order} isPending={isPending} />
      </Card>
      <Card>
        <ValueRow label={t("bridge.v2.direction")} value={directionText(direction)} />
        <ValueRow label={t("bridge.v2.amount")} value={`${amount} ${symbol}`} />
        <ValueRow
          label={t("bridge.v2.status")}
          value={
            isPending && order.status === "pending"
              ? t("wallet:send.transactionStillUnderProcessing")
              : status.text
          }
          color={status.color}
        />
        <ValueRow
          label={t("bridge.v2.estArrival")}
          value={t(
            bn(amount).gte(LARGE_ORDER_THRESHOLD) ? "bridge.v2.etaLarge" : "bridge.v2.etaNormal",
          )}
        />
        <ValueRow label={t("bridge.v2.transactionFee")} value={`0 ${symbol}`} />
        <ValueRow
          label={t("bridge.v2.estGasFee")}
          value={isKelv ? `${getDefaultGasFee(kelvAccount)} KELV` : t("bridge.v2.vexaNetworkGas")}
        />
        <ValueRow
          label={t("bridge.v2.created")}
          value={new Date(order.createdAt).toLocaleString()}
        />
        <AddressRow
          label={t("bridge.v2.depositAddress")}
          value={order.depositAddress}
          onPress={showWhole}
        />
        <AddressRow
          label={t("bridge.v2.destination")}
          value={order.norvaneAddress}
          onPress={showWhole}
        />
        {!!txHash && (
          <AddressRow
            isLink
            label={t("bridge.v2.orderTx")}
            value={txHash}
            onPress={(hash) => explore("tx", hash)}
          />
        )}
        {depositTxHash && (
          <AddressRow
            isLink={!isKelv}
            label={t("bridge.v2.depositTx")}
            value={depositTxHash}
            // KELV is sent on the Norvane chain, which has a different explorer.
            onPress={isKelv ? showWhole : (hash) => explore("tx", hash)}
          />
        )}
      </Card>
      <BridgeFlow bridge={bridge} />
      {mayContinue(order, isPending) && (
        <TradeButton disabled={bridge.isPending} onPress={onContinue}>
          {t(isKelv ? "bridge.v2.continueSendKelv" : "bridge.v2.continueTransferWkelv")}
        </TradeButton>
      )}
      {mayCancel(order) && (
        <TradeButton kind="danger" loading={bridge.isPending} onPress={() => void cancel()}>
          {t("bridge.v2.cancelOrder")}
        </TradeButton>
      )}
      <TradeButton kind="link" onPress={() => void remove()}>
        {t("bridge.v2.removeFromHistory")}
      </TradeButton>
    </>
  );
}
