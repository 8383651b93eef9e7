import { useState, type ReactNode } from "react";
import { type LayoutChangeEvent, Pressable, StyleSheet, TextInput, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { fontStack } from "@/ui/text/fontStack";
import { Text } from "@/ui/text/Text";
import { maxFontScaleStyle, useTextScale } from "@/ui/text/useTextScale";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  label: string;
  balanceText?: string;
  /** A `TokenChip`. */
  tokenSlot?: ReactNode;
  hasError?: boolean;
  value?: string;
  editable?: boolean;
  maxLabel?: string;
  onPressMax?: () => void;
  maxDisabled?: boolean;
  /** Gets what was typed as it is: the form decides what it takes. */
  onChangeText?: (typed: string) => void;
  placeholder?: string;
  /** Two cards that belong together: their edges meet. */
  shape?: "top" | "bottom";
  /** Of an amount that the user can't type. */
  loading?: boolean;
};

/** With the font size of the system; beyond that an amount would be cut. */
const MAX_FONT_SCALE = 1.3;

const MAX_FONT_SIZE = 24;
const MIN_FONT_SIZE = 10;
/** Of a digit, in parts of the font's size. */
const DIGIT_WIDTH = 0.62;
/** Holds eleven of the smallest digits. Where less is left for them, what stands beside them goes below. */
const MIN_FIELD_WIDTH = 72;

/** A long amount takes a smaller font, and still shows whole. `fontScale`: how many times that size it is drawn. */
const fontSizeFor = ({ length }: string, width: number | undefined, fontScale: number) =>
  width === undefined || length === 0
    ? MAX_FONT_SIZE
    : Math.min(
        MAX_FONT_SIZE,
        Math.max(MIN_FONT_SIZE, Math.floor(width / (fontScale * length * DIGIT_WIDTH))),
      );

/** What is paid, or what comes for it. */
export function AmountCard({
  label,
  balanceText,
  tokenSlot,
  hasError = false,
  value = "",
  editable = true,
  maxLabel,
  onPressMax,
  maxDisabled = false,
  onChangeText,
  placeholder = "0.00",
  shape,
  loading = false,
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const { ground, line, strong, text, faint } = summaryColors[colorMode];
  const [isInUse, setIsInUse] = useState(false);
  const edge = hasError ? colorScheme.redPrimary : isInUse ? colorScheme.primary : line;
  const [width, setWidth] = useState<number>();
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width);
  const fontScale = Math.min(useTextScale(), MAX_FONT_SCALE);
  const fieldStyle = [styles.field, { minWidth: fontScale * MIN_FIELD_WIDTH }];
  const amountStyle = [
    styles.amount,
    { color: strong, fontSize: fontSizeFor(value, width, fontScale) },
  ];
  const hint = (
    <Text
      aria-hidden={editable}
      maxFontSizeMultiplier={MAX_FONT_SCALE}
      numberOfLines={1}
      style={[styles.amount, { color: faint }]}
    >
      {placeholder}
    </Text>
  );
  const shown = value ? (
    <Text maxFontSizeMultiplier={MAX_FONT_SCALE} numberOfLines={1} style={amountStyle}>
      {value}
    </Text>
  ) : (
    !loading && hint
  );
  return (
    <View
      style={[styles.card, shape && styles[shape], { backgroundColor: ground, borderColor: edge }]}
    >
      <View style={styles.captions}>
        <Text variant="body" style={[styles.caption, { color: text }]}>
          {label}
        </Text>
        {!!balanceText && (
          <Text variant="body" style={[styles.caption, styles.balance, { color: text }]}>
            {balanceText}
          </Text>
        )}
      </View>
      <View style={styles.line}>
        {editable ? (
          <View style={fieldStyle} onLayout={measure}>
            {value === "" && <View style={styles.hint}>{hint}</View>}
            <TextInput
              aria-label={label}
              aria-invalid={hasError}
              inputMode="decimal"
              keyboardType="decimal-pad"
              autoCorrect={false}
              autoComplete="off"
              maxFontSizeMultiplier={MAX_FONT_SCALE}
              value={value}
              onChangeText={onChangeText}
              onFocus={() => setIsInUse(true)}
              onBlur={() => setIsInUse(false)}
              style={[amountStyle, styles.input, maxFontScaleStyle(MAX_FONT_SCALE)]}
            />
          </View>
        ) : (
          <View
            aria-label={label}
            aria-busy={loading}
            role="status"
            onLayout={measure}
            style={fieldStyle}
          >
            {shown}
            {loading && <LoadingIndicator size="small" color={colorScheme.primary} />}
          </View>
        )}
        {maxLabel && onPressMax && (
          <Pressable
            role="button"
            disabled={maxDisabled}
            onPress={onPressMax}
            style={({ pressed }) => [
              styles.max,
              pressed && styles.pressed,
              maxDisabled && styles.idle,
            ]}
          >
            <Text style={[styles.maxText, { color: colorScheme.lightBlue }]}>{maxLabel}</Text>
          </Pressable>
        )}
        {tokenSlot}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 4, padding: 14, borderWidth: 1, borderRadius: RADIUS.dialog },
  // The button between the two cards stands on these edges.
  top: { paddingBottom: 22, borderBottomLeftRadius: 4, borderBottomRightRadius: 4 },
  bottom: { paddingTop: 24, borderTopLeftRadius: 4, borderTopRightRadius: 4 },
  captions: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  caption: { flexShrink: 0, fontSize: 12, lineHeight: 18 },
  balance: { flexShrink: 1, textAlign: "right" },
  line: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    columnGap: 8,
    minHeight: TOUCH_SIZE,
  },
  field: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
  },
  hint: { position: "absolute", left: 0, pointerEvents: "none" },
  amount: { flexShrink: 1, fontFamily: fontStack("SpaceGrotesk_600"), fontSize: 24 },
  input: {
    flex: 1,
    minWidth: 0,
    height: TOUCH_SIZE,
    padding: 0,
    // The card's edge shows where the keyboard is.
    outlineStyle: "solid",
    outlineWidth: 0,
    borderRadius: RADIUS.control,
  },
  max: {
    minWidth: TOUCH_SIZE,
    minHeight: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
  },
  maxText: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  pressed: { opacity: 0.6 },
  idle: { opacity: 0.4 },
});
