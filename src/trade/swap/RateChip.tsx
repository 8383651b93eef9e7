import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import type { SwapFormState } from "./swapFormState";

/** Stablecoins are swapped one to one. For other coins, the amount is only an estimate. */
export function RateChip({ form }: { form: SwapFormState }) {
  const { t } = useTranslation("trade");
  const { lightBlue } = useColorMode().colorScheme;
  const { isThorchain, fromSymbol: from, toSymbol: to } = form;
  return (
    <View style={styles.chip}>
      <LineIcon name="swap" size={14} color={lightBlue} />
      <Text style={[styles.text, { color: lightBlue }]}>
        {t(isThorchain ? "form.estimatedRate" : "form.rateOneToOne", { from, to })}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  chip: {
    alignSelf: "center",
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 16,
    backgroundColor: "rgba(20, 108, 255, 0.10)",
  },
  text: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 12, lineHeight: 16 },
});
