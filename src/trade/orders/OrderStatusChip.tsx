import { StyleSheet } from "react-native";
import { Text } from "@/ui/text/Text";
import type { OrderTone } from "./orderStatus";

/** How an order or a reward stands, in a word or two. */
export const OrderStatusChip = ({ label, tone }: { label: string; tone: OrderTone }) => (
  <Text numberOfLines={1} style={[styles.chip, tone]}>
    {label}
  </Text>
);

const styles = StyleSheet.create({
  chip: {
    flexShrink: 0,
    paddingHorizontal: 9,
    paddingVertical: 4,
    overflow: "hidden",
    borderRadius: 9,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 15,
  },
});
