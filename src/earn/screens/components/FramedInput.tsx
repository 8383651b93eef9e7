import { useState, type ReactNode } from "react";
import { StyleSheet, View, type TextInputProps } from "react-native";
import { CorrectableInput } from "@/ui/fields/CorrectableInput";
import { useTradeTheme } from "./tradeTheme";

type Props = TextInputProps & {
  /** Shown after the text, inside the frame. */
  end?: ReactNode;
  isMarked?: boolean;
};

/** A text field whose frame is highlighted while it has the focus. */
export function FramedInput({ end, isMarked = false, style, ...rest }: Props) {
  const theme = useTradeTheme();
  const [isFocused, setIsFocused] = useState(false);
  const borderColor = isFocused || isMarked ? theme.primary : theme.borderColor;
  return (
    <View style={[styles.frame, { borderColor, backgroundColor: theme.surface }]}>
      <CorrectableInput
        placeholderTextColor={theme.textGrey}
        {...rest}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        style={[styles.input, { color: theme.textLight }, style]}
      />
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 12,
  },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 6,
    fontFamily: "Manrope_500",
    fontSize: 15,
    outlineStyle: "solid",
    outlineWidth: 0,
  },
});
