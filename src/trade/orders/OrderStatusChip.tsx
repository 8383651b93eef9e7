import { StyleSheet } from "react-native";
import { StatusBadge } from "@/ui/text/StatusBadge";
import type { OrderTone } from "./orderStatus";

/** The status of an order or a reward, as a short label. */
export const OrderStatusChip = ({ label, tone }: { label: string; tone: OrderTone }) => (
  <StatusBadge isSmall numberOfLines={1} {...tone} style={styles.chip}>
    {label}
  </StatusBadge>
);

const styles = StyleSheet.create({
  chip: { paddingVertical: 4, paddingHorizontal: 9, borderRadius: 9 },
});
