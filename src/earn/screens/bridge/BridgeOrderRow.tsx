import { Pressable, StyleSheet, View } from "react-native";
import { useNow } from "@/base/async/useNow";
import type { Translate } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { type BridgeOrderRecord, isOnChain, mayContinue } from "../../bridge/order";
import { AMBER, useTradeTheme } from "../components/tradeTheme";
import { TradeButton } from "../components/TradeButton";
import { TradeText } from "../components/TradeText";
import { directionText, sourceSymbol, statusDisplay } from "./orderDisplay";

function ageOf(t: Translate, createdAt: number): string {
  const minutes = Math.floor((Date.now() - createdAt) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days > 0) return t("tradeAndEarn:bridge.v2.timeAgo.days", { n: days });
  if (hours > 0) return t("tradeAndEarn:bridge.v2.timeAgo.hours", { n: hours });
  if (minutes > 0) return t("tradeAndEarn:bridge.v2.timeAgo.minutes", { n: minutes });
  return t("tradeAndEarn:bridge.v2.timeAgo.justNow");
}

type Props = {
  order: BridgeOrderRecord;
  /** The order's deposit or refund has no outcome yet. */
  isPending: boolean;
  onCopy: (orderId: string) => void;
  onPress: () => void;
};

export function BridgeOrderRow({ order, isPending, onCopy, onPress }: Props) {
  const { t } = useTranslation();
  const theme = useTradeTheme();
  const canExpire = isOnChain(order) && mayContinue(order, false);
  // Updates the order's age every minute, and its status every second while it can expire.
  useNow(Infinity, canExpire ? 1000 : 60_000);
  const { color, icon, text } = statusDisplay(t, order, isPending);
  const hint = isPending
    ? "wallet:send.transactionStillUnderProcessing"
    : order.depositTxHash
      ? "tradeAndEarn:bridge.v2.rowHint.depositSent"
      : mayContinue(order, isPending) && "tradeAndEarn:bridge.v2.rowHint.notSent";
  const title = directionText(order.direction);
  const amount = `${order.amount} ${sourceSymbol(order.direction)}`;
  return (
    <View style={[styles.row, { borderColor: theme.borderColor, backgroundColor: theme.cardBg }]}>
      <Pressable
        role="button"
        aria-label={`${title} ${amount} ${text}`}
        onPress={onPress}
        style={({ pressed }) => [styles.body, pressed && styles.pressed]}
      >
        <LineIcon name={icon} size={22} color={color} />
        <View style={styles.texts}>
          <View style={styles.line}>
            <TradeText variant="strong">{title}</TradeText>
            <TradeText style={{ color }}>{text}</TradeText>
          </View>
          <TradeText>{amount}</TradeText>
          {order.status === "pending" && hint && (
            <TradeText variant="caption" style={styles.hint}>
              {t(hint)}
            </TradeText>
          )}
          <TradeText variant="caption" tone="grey">
            {ageOf(t, order.createdAt)}
          </TradeText>
        </View>
      </Pressable>
      <TradeButton kind="link" isSmall onPress={() => onCopy(order.orderId)}>
        {t("tradeAndEarn:bridge.v2.copyId")}
      </TradeButton>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", borderWidth: 1, borderRadius: 14 },
  body: { flex: 1, flexDirection: "row", gap: 12, padding: 14 },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 3 },
  line: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: 8 },
  hint: { color: AMBER },
});
