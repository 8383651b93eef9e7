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
  /** Of the token. */
  decimals?: number;
  balance?: string;
  symbol?: string;
  disabled?: boolean;
  readOnly?: boolean;
  onMaxPress?: () => void;
  maxCaption?: string;
  /** Without it neither caption nor balance shows. */
  label?: string;
  /** What a screen reader calls the field, where it has no caption. */
  name?: string;
  placeholder?: string;
};

/** An amount, as the keypad of any language gives it. The caller holds the text. */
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
        // Browsers select a moment later. On a slow device the first digit has been typed by then, and the second would
        // take its place.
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
