/*
 * Renders one entry of an order list: creation time, shortened order number and status on top, and
 * below them what was paid and what was bought. The order comes with its asset and currency, which
 * may be undefined; `paidLeg` and `boughtLeg` then return the amount "0", so the row still
 * renders. A press on the lower part hands the whole order back through `onPress`, while the top
 * line doesn't react.
 */
import { format } from "date-fns/format";
import { memo, useMemo } from "react";
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import type { NetworkMode } from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { createdAtOf, orderNumber, type PayOrderDetails } from "../payOrder";
import type { PaymentCurrency, BuyAssetInfo } from "../purchaseOptions";
import { UNKNOWN } from "./OrderAcceptedInformation";
import { OrderHistoryStatus } from "./OrderHistoryStatus";
import { boughtLeg, paidLeg } from "./orderSides";
import { TokenFromTo } from "./TokenFromTo";

type Props = {
  data: PayOrderDetails;
  asset: BuyAssetInfo | undefined;
  currency: PaymentCurrency | undefined;
  networkMode: NetworkMode;
  onPress: (order: PayOrderDetails) => void;
};

const END_LENGTH = 6;

export const OrderHistoryItem = memo(function OrderHistoryItem(props: Props) {
  const { data: order, asset, currency, networkMode, onPress } = props;
  const { colorScheme } = useColorMode();
  const createdAt = createdAtOf(order);
  // `createdAtOf` returns undefined for a missing or unreadable date. `format` would throw a
  // RangeError for that, so the placeholder is chosen first.
  const time = createdAt === undefined ? UNKNOWN : format(createdAt, "HH:mm:ss");
  // `TokenFromTo` is memoized, and fresh legs or a new arrow function would make it render again.
  // This works as long as the caller's `onPress` keeps its identity.
  const sides = useMemo(
    () => ({
      from: paidLeg(order, currency, currency?.chainName),
      to: boughtLeg(order, asset, networkMode),
      onPress: () => onPress(order),
    }),
    [order, asset, currency, networkMode, onPress],
  );
  return (
    <View style={styles.row}>
      <View style={styles.head}>
        <Text style={[styles.time, { color: colorScheme.grayPrimary }]}>
          {`${time} • ${truncateWalletAddress(orderNumber(order), END_LENGTH, END_LENGTH)}`}
        </Text>
        <OrderHistoryStatus status={order.latestStatus} />
      </View>
      <TokenFromTo {...sides} iconRight />
    </View>
  );
});

const styles = StyleSheet.create({
  row: { gap: 8, paddingHorizontal: SCREEN_PADDING, paddingVertical: 8 },
  head: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 8,
  },
  time: { flexShrink: 1, fontFamily: "Manrope", fontSize: 13, lineHeight: 18 },
});
