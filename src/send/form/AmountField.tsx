/*
 * Wraps `TextField` for entering amounts. Typed text goes through `cleanAmount`, with the current
 * `value` as the previous text, and the result goes to the caller's `onChangeText`; the amount
 * itself isn't stored here. The side slots and the Max button lie on top of the field, so each
 * reports its measured width, which is kept in state and turned into padding that keeps the text
 * clear of them. The Max button either runs the caller's handler or fills in `maxAmount`, cut to
 * `precision`.
 */
import { useState, type ComponentProps, type ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import type { DecimalInput } from "@/base/amounts/decimal";
import { MAXIMUM_FRACTION_DIGITS } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { TextField } from "@/ui/fields/TextField";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { cleanAmount, maxAmountText } from "./typedAmount";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = Omit<ComponentProps<typeof TextField>, "onChangeText"> & {
  /**
   * Also the "before" text for `cleanAmount`, so the form has to store what `onChangeText` passes
   * on. With a stale value, a single key press would be taken for a paste.
   */
  value: string;
  /** Called with digits and at most one decimal point. */
  onChangeText: (amount: string) => void;
  /** Fraction digits; 0 for whole numbers only. */
  precision?: number;
  /**
   * Turns the border red and sets `aria-invalid`; it doesn't block typing.
   */
  hasError?: boolean;
  isShowButtonMaxAmount?: boolean;
  /** The amount that the Max button fills in, in the field's unit. */
  maxAmount?: DecimalInput;
  /** Called instead of filling in `maxAmount`. */
  onPressMaxAmount?: () => void;
  /**
   * Puts a spinner in place of the Max label and disables the button, but the field can still be
   * edited.
   */
  isMaxAmountLoading?: boolean;
  /** Inside the field, beside the amount. */
  leftContent?: ReactNode;
  rightContent?: ReactNode;
};

/**
 * Used twice per slot: between the field's edge and the slot, and between the slot and the text. A
 * slot 40 wide gives a padding of 40 + 2 * 10 = 60.
 */
const SLOT_INSET = 10;

/** A field for amounts. The form keeps the amount and validates it. */
export function AmountField({
  onChangeText,
  precision = MAXIMUM_FRACTION_DIGITS,
  hasError = false,
  isShowButtonMaxAmount = false,
  maxAmount,
  onPressMaxAmount,
  isMaxAmountLoading = false,
  leftContent,
  rightContent,
  style,
  ...rest
}: Props) {
  const { colorScheme } = useColorMode();
  // Starts at the button's `minWidth`, so that room is reserved before the first layout reports
  // the real width.
  const [buttonWidth, setButtonWidth] = useState(TOUCH_SIZE);
  const [leftWidth, setLeftWidth] = useState(0);
  const [rightWidth, setRightWidth] = useState(0);
  // Bypasses `cleanAmount`, because `maxAmountText` already returns plain digits with a point.
  // With a precision of 2, a maximum of 1.239 fills in "1.23"; rounding up would ask for more than
  // there is.
  const fillMax = () => {
    const max = maxAmountText(maxAmount, precision);
    // A maximum of zero or less gives undefined, and the press then leaves the field as it is.
    if (max) onChangeText(max);
  };
  // The order of the props matters. `rest` comes after `inputMode`, so a caller can replace that,
  // but before `onChangeText`, so the cleaning can't be bypassed. The caller's `style` is last in
  // its list and can override the paddings and the error border.
  return (
    <View>
      <TextField
        inputMode={precision === 0 ? "numeric" : "decimal"}
        {...rest}
        aria-invalid={hasError}
        onChangeText={(typed) => onChangeText(cleanAmount(typed, precision, rest.value))}
        style={[
          isShowButtonMaxAmount && { paddingRight: buttonWidth },
          !!leftContent && { paddingLeft: leftWidth + 2 * SLOT_INSET },
          !!rightContent && { paddingRight: rightWidth + 2 * SLOT_INSET },
          hasError && { borderColor: colorScheme.redPrimary },
          style,
        ]}
      />
      {!!leftContent && (
        <Slot side="left" onWidth={setLeftWidth}>
          {leftContent}
        </Slot>
      )}
      {!!rightContent && (
        <Slot side="right" onWidth={setRightWidth}>
          {rightContent}
        </Slot>
      )}
      {isShowButtonMaxAmount && (
        <MaxButton
          isLoading={isMaxAmountLoading}
          disabled={isMaxAmountLoading || rest.editable === false}
          onPress={onPressMaxAmount ?? fillMax}
          onWidth={setButtonWidth}
        />
      )}
    </View>
  );
}

type SlotProps = {
  /**
   * Also used as the style key that positions the slot, so it has to be a valid position property.
   */
  side: "left" | "right";
  /**
   * Gets the slot's own width, without the insets, again after each layout change.
   */
  onWidth: (width: number) => void;
  children: ReactNode;
};

/** Content at one end of the field. The field's text never runs under it. */
const Slot = ({ side, onWidth, children }: SlotProps) => (
  <View
    style={[styles.slot, { [side]: SLOT_INSET }]}
    onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}
  >
    {children}
  </View>
);

type ButtonProps = {
  isLoading: boolean;
  /**
   * True while the maximum is loading or if `editable` is exactly false; an omitted `editable`
   * leaves the button enabled.
   */
  disabled: boolean;
  onPress: () => void;
  onWidth: (width: number) => void;
};

function MaxButton({ isLoading, disabled, onPress, onWidth }: ButtonProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  // Also the button's accessible name, which therefore stays the same while the spinner replaces
  // the text.
  const label = t("send.max");
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={isLoading}
      disabled={disabled}
      onPress={onPress}
      onLayout={({ nativeEvent }) => onWidth(nativeEvent.layout.width)}
      style={({ pressed }) => [styles.max, (pressed || disabled) && styles.pressed]}
    >
      {isLoading ? (
        <LoadingIndicator size="small" color={colorScheme.primary} />
      ) : (
        <Text style={[styles.maxText, { color: colorScheme.lightBlue }]}>{label}</Text>
      )}
    </Pressable>
  );
}

/**
 * The absolute positions are relative to the `View` around the field. A slot stretches from top to
 * bottom to centre its content, while the Max button has a fixed height.
 */
const styles = StyleSheet.create({
  slot: { position: "absolute", top: 0, bottom: 0, justifyContent: "center" },
  max: {
    position: "absolute",
    top: 0,
    right: 0,
    minWidth: TOUCH_SIZE,
    height: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 12,
  },
  maxText: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  pressed: { opacity: 0.6 },
});
