import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { cleanAmount } from "@/send/form/typedAmount";
import { FramedInput } from "./FramedInput";
import { useTradeTheme } from "./tradeTheme";
import { TradeButton } from "./TradeButton";
import { TradeText } from "./TradeText";

type Props = {
  value: string;
  onChange: (text: string) => void;
  decimals?: number;
  balance?: string;
  symbol?: string;
  disabled?: boolean;
  readOnly?: boolean;
  onMaxPress?: () => void;
  maxCaption?: string;
  /** Without a label, the balance isn't shown, either. */
  label?: string;
  /** What screen readers call the field if it has no visible label. */
  name?: string;
  placeholder?: string;
};

/** A field for an amount. Accepts a comma as the decimal point. The caller controls the text. */
export function TokenInput({
  value,
  onChange,
  decimals = 18,
  balance,
  symbol,
  disabled = false,
  readOnly = false,
  onMaxPress,
  maxCaption,
  label,
  name = label,
  placeholder = "0.0",
}: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const theme = useTradeTheme();
  const change = (text: string) => {
    const next = cleanAmount(text, decimals, value);
    if (next !== value) onChange(next);
  };
  return (
    <View style={[styles.field, disabled && styles.dimmed]}>
      {!!label && (
        <View style={styles.captions}>
          <TradeText tone="grey">{label}</TradeText>
          {balance !== undefined && (
            <TradeText tone="grey" style={styles.balance}>
              {`${t("common.balance")}: ${balance} ${symbol ?? ""}`.trimEnd()}
            </TradeText>
          )}
        </View>
      )}
      <FramedInput
        aria-label={name}
        value={value}
        onChangeText={change}
        editable={!disabled && !readOnly}
        placeholder={placeholder}
        inputMode="decimal"
        // Browsers select the text a moment after the field gets the focus. In an empty field on a slow device, that
        // would select the first digit that the user types, and the second would replace it.
        selectTextOnFocus={value !== ""}
        style={[styles.input, readOnly && { color: theme.textGrey }]}
        end={
          onMaxPress &&
          !readOnly && (
            <TradeButton kind="outlined" isSmall disabled={disabled} onPress={onMaxPress}>
              {maxCaption ?? t("common.max")}
            </TradeButton>
          )
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 6 },
  dimmed: { opacity: 0.5 },
  captions: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: 4 },
  balance: { flexShrink: 1, textAlign: "right" },
  input: { minHeight: 60, fontFamily: "SpaceGrotesk_600", fontSize: 22 },
});
