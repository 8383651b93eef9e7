/*
 * Shows a labelled switch for paying the fee in the token. It keeps no state: the caller owns
 * `value` and must update it in `onChange`, or the switch won't move.
 */
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Switch } from "@/ui/fields/Switch";
import { Text } from "@/ui/text/Text";

type Props = {
  symbol: string;
  /** In tokens. */
  fee: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** Lets the user pay the network fee in the token that they're sending. */
export function GaslessFeeToggle({ symbol, fee, value, onChange, disabled, style }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  // The label names the fee and serves as visible text and as the switch's accessibility label, so
  // both say the same.
  const label = t("nvt.gaslessLabel", { symbol, fee });
  return (
    <View style={[styles.row, style]}>
      <Text style={[styles.label, { color: colorScheme.text }]}>{label}</Text>
      <Switch toggle={value} setToggle={onChange} disabled={disabled} accessibilityLabel={label} />
    </View>
  );
}

/**
 * `flex: 1` gives the label the width left by the switch, so long translations wrap.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  label: { flex: 1, fontFamily: "Manrope_500", fontSize: 13, lineHeight: 20 },
});
