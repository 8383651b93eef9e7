import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { awaitsPayment } from "../payOrder";
import { statusTextOf } from "./OrderHistoryStatus";
import { TokenFromTo, type TokenLeg } from "./TokenFromTo";

type Props = { from: TokenLeg; to: TokenLeg; status: string };

/** Renders nothing while the order awaits payment. */
export function OrderConfirmation({ from, to, status }: Props) {
  const { t } = useTranslation("wallet");
  const { text } = summaryColors[useColorMode().colorMode];
  const statusText = statusTextOf(status);
  if (awaitsPayment({ latestStatus: status })) return null;
  return (
    <SummaryCard>
      {statusText && statusText !== "Pending Payment" && (
        <View style={styles.captions}>
          <Text style={[styles.caption, { color: text }]}>{t(`swap.${statusText} FromText`)}</Text>
          <Text style={[styles.caption, { color: text }]}>{t(`swap.${statusText} ToText`)}</Text>
        </View>
      )}
      <TokenFromTo from={from} to={to} style={styles.bare} />
    </SummaryCard>
  );
}

const styles = StyleSheet.create({
  captions: { flexDirection: "row", justifyContent: "space-between", gap: 12, paddingVertical: 10 },
  caption: { flexShrink: 1, fontFamily: "Manrope", fontSize: 12, lineHeight: 18 },
  bare: { paddingHorizontal: 0, backgroundColor: "transparent" },
});
