import { useState, type ReactNode } from "react";
import { StyleSheet, TextInput, View, type TextInputProps } from "react-native";
import { useLook } from "./look";

type Props = TextInputProps & {
  /** Stands behind the text, inside the frame. */
  end?: ReactNode;
  isMarked?: boolean;
};

/** A field whose frame shows that it is being filled in. */
export function FramedInput({ end, isMarked = false, style, ...rest }: Props) {
  const look = useLook();
  const [isFocused, setIsFocused] = useState(false);
  const borderColor = isFocused || isMarked ? look.primary : look.borderColor;
  return (
    <View style={[styles.frame, { borderColor, backgroundColor: look.surface }]}>
      <TextInput
        placeholderTextColor={look.textGrey}
        {...rest}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        style={[styles.input, { color: look.textLight }, style]}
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
