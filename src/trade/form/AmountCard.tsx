/*
 * Draws a card with a caption, an optional balance, an amount and the controls next to it. The
 * amount is either an input or a read-only status, and both share one measured width, from which
 * the font size is calculated. The card holds only its focus and that width as state: the amount
 * itself belongs to the parent, which gets each typed text through `onChangeText` and passes the
 * accepted `value` back.
 */
import { useState, type ReactNode } from "react";
import { type LayoutChangeEvent, Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { CorrectableInput } from "@/ui/fields/CorrectableInput";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { fontStack } from "@/ui/text/fontStack";
import { Text } from "@/ui/text/Text";
import { maxFontScaleStyle, useTextScale } from "@/ui/text/useTextScale";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  /**
   * Also the accessible name of the amount, whether it's an input or read-only.
   */
  label: string;
  balanceText?: string;
  /** A `TokenChip`. */
  tokenSlot?: ReactNode;
  /**
   * Colors the border, and marks the input as invalid for screen readers.
   */
  hasError?: boolean;
  value?: string;
  editable?: boolean;
  maxLabel?: string;
  /**
   * The button appears only if both this and `maxLabel` are given. `maxDisabled` keeps it visible,
   * but faded and without effect.
   */
  onPressMax?: () => void;
  maxDisabled?: boolean;
  /** Receives the text as typed. The form decides what to accept. */
  onChangeText?: (typed: string) => void;
  placeholder?: string;
  /** The position in a pair of connected cards. */
  shape?: "top" | "bottom";
  /** Only for an amount that the user can't edit. */
  loading?: boolean;
};

/** How far the system may enlarge the font. Beyond that, amounts would be cut off. */
const MAX_FONT_SCALE = 1.3;

/**
 * The limits of `fontSizeFor`. In a field 150 wide at a font scale of 1, 12 characters give 150 /
 * (12 × 0.62) ≈ 20.2, so size 20. Four characters would give 60, which is capped at 24. At a scale
 * of 1.3, the 12 characters get size 15, because the system enlarges the text again.
 */
const MAX_FONT_SIZE = 24;
const MIN_FONT_SIZE = 10;
/** Relative to the font size. */
const DIGIT_WIDTH = 0.62;
/**
 * Fits eleven digits in the smallest font size. If there's less room, the controls next to the amount move to the next
 * line.
 */
const MIN_FIELD_WIDTH = 72;

/** Shrinks the font so that long amounts fit. `fontScale`: how much the system's settings enlarge the font. */
const fontSizeFor = ({ length }: string, width: number | undefined, fontScale: number) =>
  width === undefined || length === 0
    ? MAX_FONT_SIZE
    : Math.min(
        MAX_FONT_SIZE,
        Math.max(MIN_FONT_SIZE, Math.floor(width / (fontScale * length * DIGIT_WIDTH))),
      );

/** The amount that the user pays or receives. */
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
  // An error takes precedence over the focus, so the border stays red while the user corrects the
  // amount.
  const edge = hasError ? colorScheme.redPrimary : isInUse ? colorScheme.primary : line;
  // Undefined until the first layout, when the largest font size is used. It's the width of the
  // field around the amount, not of the text, so it tells how much room there is.
  const [width, setWidth] = useState<number>();
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width);
  // Capped like the texts themselves, which get the same limit as `maxFontSizeMultiplier`. A
  // system setting of 2 counts as 1.3. Without the cap, the calculated font would be smaller than
  // necessary.
  const fontScale = Math.min(useTextScale(), MAX_FONT_SCALE);
  // Grows with the font: at a scale of 1.3, the field asks for 93.6 instead of 72 before the
  // controls wrap.
  const fieldStyle = [styles.field, { minWidth: fontScale * MIN_FIELD_WIDTH }];
  // The calculated size has to come after `styles.amount`, whose size of 24 it replaces.
  const amountStyle = [
    styles.amount,
    { color: strong, fontSize: fontSizeFor(value, width, fontScale) },
  ];
  // Serves both variants. Over an input it's hidden from screen readers, since the input has its
  // own label. In a read-only card it's the content, so it's read out.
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
  // For the read-only card. While loading, an existing value stays next to the indicator, but the
  // placeholder is left out, so that it isn't taken for a result.
  const shown = value ? (
    <Text maxFontSizeMultiplier={MAX_FONT_SCALE} numberOfLines={1} style={amountStyle}>
      {value}
    </Text>
  ) : (
    !loading && hint
  );
  // The `shape` style follows `styles.card`, so that its padding and corners override the general
  // ones.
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
            <CorrectableInput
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

/**
 * `top` and `bottom` are looked up by the `shape` prop, so their names must match its values.
 * `hint` is positioned absolutely to take no room from the input, and ignores touches so that a
 * tap on the placeholder still reaches the input. `minWidth: 0` lets the input shrink to the
 * field's width.
 */
const styles = StyleSheet.create({
  card: { gap: 4, padding: 14, borderWidth: 1, borderRadius: RADIUS.dialog },
  // The button between the two cards overlaps these edges.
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
    // No outline, since the card's border already shows the focus.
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
