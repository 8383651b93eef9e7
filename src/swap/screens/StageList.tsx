import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { summaryColors } from "@/ui/summary/summaryColors";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import type { SwapOrder } from "../relay/order";
import { activeSwapStageIndex, SWAP_STAGE_KEYS, type SwapStageTimes } from "../relay/stages";
import type { OrderSides } from "../relay/useOrderSides";
import { elapsedText } from "../status/elapsedText";

const ENDINGS = ["expired", "refunded", "cancelled"] as const;

type Props = {
  order: SwapOrder;
  sides: Pick<OrderSides, "paid" | "got">;
  /** How long each took; without them no time shows. */
  durations?: SwapStageTimes;
  requiredConfirms?: number;
};

/** Where an order stands, from its deposit to its payout. */
export function StageList({ order, sides, durations, requiredConfirms = 0 }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorMode, colorScheme } = useColorMode();
  const { strong, text } = summaryColors[colorMode];
  const active = activeSwapStageIndex(order.status);
  const ending = ENDINGS.find((status) => status === order.status);
  const confirms = Math.min(Math.max(order.source_confirms ?? 0, 0), requiredConfirms);
  return (
    <View style={styles.list}>
      {ending && <FieldMessage>{t(`swap.banner.${ending}`)}</FieldMessage>}
      {SWAP_STAGE_KEYS.map((key, stage) => {
        const isDone = stage < active;
        const token = (key === "received" ? sides.got : sides.paid).symbol;
        const isCounted = stage === 1 && stage === active && requiredConfirms > 0;
        const duration = stage <= active ? durations?.[stage] : undefined;
        return (
          <View key={key} style={styles.row}>
            <View
              style={[
                styles.dot,
                { backgroundColor: isDone ? colorScheme.primary : colorScheme.grayPrimary },
              ]}
            />
            <Text variant="body" style={[styles.text, { color: isDone ? strong : text }]}>
              {t(`swap.stages.${key}`, { token })}
              {isCounted ? ` (${confirms}/${requiredConfirms})` : ""}
            </Text>
            {duration !== undefined && (
              <Text variant="body" style={{ color: text }}>
                {elapsedText(duration)}
              </Text>
            )}
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 12, paddingVertical: 8 },
  row: { flexDirection: "row", alignItems: "center", gap: 10 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  text: { flex: 1, fontFamily: "Manrope_500", lineHeight: 20 },
});
