import { Pressable, StyleSheet, View } from "react-native";
import { formatNumber } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import type { BrelRemitPayoutRecord } from "../../client/remitCalls";
import { remitTime } from "../access/remitTime";
import { corridorLabel } from "../send/corridorLabels";
import { BrelRemitStatusBadge } from "./BrelRemitStatusBadge";

type Props = {
  payout: BrelRemitPayoutRecord;
  symbol: string;
  /** The last one in its list has no line below it. */
  last: boolean;
  onPress?: () => void;
};

export function BrelRemitPayoutCard({ payout, symbol, last, onPress }: Props) {
  const { colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const strong = { color: colorScheme.lightestGray };
  const spent = `${formatNumber(payout.entered_tovi)} ${symbol}`;
  const received = `${formatNumber(payout.receiver_gets)} ${payout.payout_currency ?? ""}`;
  return (
    <Pressable
      role={onPress && "button"}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        !last && [styles.lined, { borderBottomColor: colorScheme.borderSubtle }],
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.left}>
        <Text numberOfLines={1} style={[styles.title, strong]}>
          {corridorLabel(payout)}
        </Text>
        <Text numberOfLines={2} variant="caption">
          {remitTime(payout.created_at)}
        </Text>
        <BrelRemitStatusBadge status={payout.status} />
      </View>
      <View style={styles.right}>
        <Text numberOfLines={1} style={[styles.title, strong]}>
          {maskValue(spent, isHidden)}
        </Text>
        <Text numberOfLines={1} variant="caption">
          {maskValue(received, isHidden)}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", justifyContent: "space-between", gap: 12, paddingVertical: 12 },
  lined: { borderBottomWidth: 1 },
  left: { flexShrink: 1, gap: 4 },
  right: { flexShrink: 0, maxWidth: "60%", alignItems: "flex-end", gap: 4 },
  title: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  pressed: { opacity: 0.6 },
});
