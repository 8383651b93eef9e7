import { Pressable, StyleSheet, View } from "react-native";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { useTradeTheme } from "../components/tradeTheme";
import { TradeText } from "../components/TradeText";
import { shorten } from "./orderDisplay";

type Props = {
  label: string;
  /** Shown shortened. Pressing it shows the full value or opens a link. */
  value: string;
  onPress: (value: string) => unknown;
  isLink?: boolean;
};

export function AddressRow({ label, value, onPress, isLink = false }: Props) {
  const { primary } = useTradeTheme();
  return (
    <View style={styles.row}>
      <TradeText tone="grey">{label}</TradeText>
      <Pressable
        role={isLink ? "link" : "button"}
        aria-label={`${label}: ${shorten(value)}`}
        onPress={() => void onPress(value)}
        style={styles.value}
      >
        <TradeText tone="primary">{shorten(value)}</TradeText>
        {isLink && <LineIcon name="externalLink" size={14} color={primary} />}
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "space-between",
    columnGap: 12,
  },
  value: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    marginLeft: "auto",
  },
});
