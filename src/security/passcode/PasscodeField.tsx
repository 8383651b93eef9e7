import { useEffect, useImperativeHandle, useRef, useState, type Ref } from "react";
import { Pressable, StyleSheet, type TextInput, View } from "react-native";
import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import { openKeyboard } from "@/ui/keyboard/openKeyboard";
import { useSecureScreen } from "../lock/ScreenGuard";
import { CELL_SIZE, PasscodeCell } from "./PasscodeCell";
import { PasscodeInput } from "./PasscodeInput";

type Props = {
  /** The field's name for screen readers. */
  label: string;
  cellCount: number;
  value: string;
  /** Called with only the digits of what was typed or pasted. */
  onChange: (value: string) => void;
  hasError: boolean;
  isVerified?: boolean;
  autoFocus?: boolean;
  editable?: boolean;
  /** The input, for callers that move the focus. */
  ref?: Ref<TextInput>;
};

const GAP = 10;

/**
 * The field for passcodes and authenticator codes: one cell per digit, over an invisible input that receives the keys.
 * Typing, pasting, and screen readers work as in any other field. Screenshots are blocked while it's mounted.
 */
export function PasscodeField({
  label,
  cellCount,
  value,
  onChange,
  hasError,
  isVerified = false,
  autoFocus = true,
  editable = true,
  ref,
}: Props) {
  useSecureScreen();
  const input = useRef<TextInput>(null);
  useImperativeHandle(ref, () => input.current!);
  const [hasFocus, setHasFocus] = useState(false);
  const takesInput = editable && !isVerified;

  useEffect(() => {
    if (isVerified) input.current?.blur();
  }, [isVerified]);

  const press = (cell: number) => {
    if (cell < value.length) onChange(value.slice(0, cell));
    if (takesInput && input.current) openKeyboard(input.current);
  };

  return (
    <View style={styles.field}>
      <PasscodeInput
        ref={input}
        aria-label={label}
        aria-invalid={hasError}
        value={value}
        onChangeText={(text) =>
          onChange(withAsciiDigits(text).replace(/\D/g, "").slice(0, cellCount))
        }
        onFocus={() => setHasFocus(true)}
        onBlur={() => setHasFocus(false)}
        editable={takesInput}
        autoFocus={autoFocus}
        secureTextEntry
        keyboardType="number-pad"
        inputMode="numeric"
        autoComplete="one-time-code"
        importantForAutofill="no"
        textContentType="none"
        autoCorrect={false}
        spellCheck={false}
        caretHidden
        style={styles.input}
      />
      <View aria-hidden style={[styles.cells, { maxWidth: cellCount * (CELL_SIZE + GAP) - GAP }]}>
        <Pressable tabIndex={-1} style={StyleSheet.absoluteFill} onPress={() => press(cellCount)} />
        {Array.from({ length: cellCount }, (_, index) => (
          <Pressable key={index} tabIndex={-1} onPress={() => press(index)}>
            <PasscodeCell
              hasValue={index < value.length}
              hasError={hasError}
              isVerified={isVerified}
              isLastCell={index === cellCount - 1}
              isFocused={hasFocus && takesInput && index === value.length}
            />
          </Pressable>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  field: { alignSelf: "stretch", alignItems: "center" },
  // On narrow phones, the cells move closer together.
  cells: { flexDirection: "row", justifyContent: "space-between", width: "100%" },
  input: {
    position: "absolute",
    top: 0,
    left: 0,
    right: 0,
    height: CELL_SIZE,
    // Screen readers skip fully transparent elements.
    opacity: 0.01,
    pointerEvents: "none",
  },
});
