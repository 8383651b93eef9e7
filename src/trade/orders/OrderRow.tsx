import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import type { OrderRowData, OrderTarget } from "./orderRow";
import { OrderStatusChip } from "./OrderStatusChip";
import { TradeRow } from "./TradeRow";

type Props = { row: OrderRowData; onOpen: (way: OrderTarget) => void };

export function OrderRow({ row, onOpen }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <TradeRow
      icon={
        <View style={[styles.icon, { backgroundColor: colorScheme.darkerGray }]}>
          <LineIcon
            name={row.isPurchase ? "cart" : "swap"}
            size={20}
            color={colorScheme.lightestGray}
          />
        </View>
      }
      texts={
        <>
          <Text numberOfLines={1} style={[rowStyles.title, { color: colorScheme.lightestGray }]}>
            {row.title}
          </Text>
          <Text numberOfLines={2} style={[rowStyles.line, { color: colorScheme.text }]}>
            {row.subtitle}
          </Text>
        </>
      }
      status={<OrderStatusChip label={row.statusLabel} tone={row.tone} />}
      onPress={() => onOpen(row.target)}
    />
  );
}

export const rowStyles = StyleSheet.create({
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  line: { fontFamily: "Manrope", fontSize: 12, lineHeight: 17 },
});

const SIZE = 40;

const styles = StyleSheet.create({
  icon: {
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: "center",
    justifyContent: "center",
  },
});
