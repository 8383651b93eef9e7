import { format } from "date-fns/format";
import { memo } from "react";
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { amountFormatted, formatNumber } from "@/base/amounts/formatNumber";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { Button } from "@/ui/buttons/Button";
import { CopyButton } from "@/ui/copy/CopyButton";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { assetMeta } from "../assetMeta";
import { useCatalog } from "../orderQueries";
import {
  awaitsPayment,
  createdAtOf,
  expiresAtOf,
  isTerminalOrderStatus,
  orderNumber,
  type PayOrderDetails,
} from "../payOrder";
import type { BuyAssetInfo } from "../purchaseOptions";
import { MAX_DECIMALS } from "../tieredQuote";
import { ORDER_TIME, OrderAcceptedInformation, UNKNOWN } from "./OrderAcceptedInformation";
import { OrderHistoryStatus } from "./OrderHistoryStatus";

type Props = {
  orderDetails: PayOrderDetails;
  asset: BuyAssetInfo;
  networkMode: NetworkMode;
  /** Opens the list of orders. Undefined if the user is already there. */
  onOrders?: () => void;
};

const timeText = (time: number | undefined) =>
  time === undefined ? UNKNOWN : format(time, ORDER_TIME);

/** An order's details, or how to pay it while it awaits payment. */
export const OrderDetailsInformation = memo(function OrderDetailsInformation(props: Props) {
  const { orderDetails: order, asset, networkMode, onOrders } = props;
  const { t } = useTranslation("wallet");
  const { faint } = summaryColors[useColorMode().colorMode];
  const { getPaymentCurrencyById } = useCatalog();
  const currency = getPaymentCurrencyById(order.paymentIntentCryptoCurrencyId);
  if (awaitsPayment(order)) {
    return (
      <OrderAcceptedInformation orderDetails={order} asset={asset} networkMode={networkMode} />
    );
  }

  const isOver = isTerminalOrderStatus(order.latestStatus);
  const bought = { symbol: assetMeta(asset, networkMode).displaySymbol };
  const paid = { symbol: currency?.symbol ?? "" };
  const received = (amount: string | undefined) =>
    amountFormatted(fromBaseUnits(amount, asset.decimals), MAX_DECIMALS, "floor");
  const money = (amount: string | undefined) =>
    currency ? formatNumber(fromBaseUnits(amount, currency.decimals)) : UNKNOWN;
  const email = ENV_CONFIG.SUPPORT_EMAIL;
  return (
    <View style={styles.page}>
      <SummaryCard>
        <SummaryRow
          label={t("swap.status")}
          value={<OrderHistoryStatus status={order.latestStatus} />}
        />
        <SummaryRow label={t("swap.orderID")} value={<Copied>{orderNumber(order)}</Copied>} />
        <SummaryRow label={t("swap.txHash")} value={<Copied>{order.txHash ?? ""}</Copied>} />
        <SummaryRow
          mono
          label={t("swap.expectedAmount", bought)}
          value={received(order.totalAmount)}
        />
        <SummaryRow
          mono
          label={t("swap.filledAmount", bought)}
          value={received(order.filledAmount)}
        />
        <SummaryRow
          mono
          label={t("swap.expectedAmount", paid)}
          value={money(order.paymentIntentCryptoTotalAmount)}
        />
        <SummaryRow
          mono
          label={t("swap.filledAmount", paid)}
          value={money(order.paymentIntentCryptoFilledAmount)}
        />
        <SummaryRow mono label={t("swap.createdAt")} value={timeText(createdAtOf(order))} />
        {!isOver && (
          <SummaryRow mono label={t("swap.expiresAt")} value={timeText(expiresAtOf(order))} />
        )}
      </SummaryCard>
      {!isOver && email !== "" && (
        <Text style={[styles.note, { color: faint }]}>
          {t("swap.LargeOrdersMayRequireAdditionalRiskControl", { email })}
        </Text>
      )}
      {onOrders && <Button onPress={onOrders}>{t("swap.goToOrderHistory")}</Button>}
    </View>
  );
});

const END_LENGTH = 6;

/** Shows the text shortened, but copies it in full. */
function Copied({ children }: { children: string }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.copied}>
      <Text style={[styles.mono, { color: colorScheme.lightestGray }]}>
        {truncateWalletAddress(children, END_LENGTH, END_LENGTH)}
      </Text>
      <CopyButton value={children} size={16} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  note: { fontFamily: "Manrope", fontSize: 12, lineHeight: 18 },
  copied: { flexDirection: "row", alignItems: "center", gap: 6 },
  mono: { fontFamily: "IBMPlexMono_500", fontSize: 12.5, lineHeight: 20 },
});
