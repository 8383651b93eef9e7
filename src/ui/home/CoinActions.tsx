import { useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon, type LineIconName } from "../icons/LineIcon";
import { RADIUS, SCREEN_PADDING, TOUCH_SIZE } from "../measures/measures";
import { FittedText } from "../text/FittedText";

export type CoinAction = {
  label: string;
  icon: LineIconName;
  onPress: () => void;
  disabled?: boolean;
};

const GAP = 8;
/** As many share the row; the next ones are reached by scrolling. */
const AT_ONCE = 4;
/** What is left of the row's width beside four buttons: margin, gaps, and a glimpse of the fifth. */
const BESIDE = 52;

/** What can be done with a coin or token, on its own screen. Reaches from edge to edge. */
export function CoinActions({ actions }: { actions: readonly CoinAction[] }) {
  const { colorScheme } = useColorMode();
  const [width, setWidth] = useState(0);
  // Three buttons of full size would cut their captions on a narrow phone.
  const isCompact = actions.length > 2;
  const scrolls = actions.length > AT_ONCE;
  const size = scrolls ? { minWidth: (width - BESIDE) / AT_ONCE } : styles.shared;
  const buttons = actions.map(({ label, icon, onPress, disabled = false }) => {
    const color = disabled ? colorScheme.grayPrimary : colorScheme.lightBlue;
    return (
      <Pressable
        key={icon}
        role="button"
        disabled={disabled}
        onPress={onPress}
        style={({ pressed }) => [
          styles.button,
          { backgroundColor: colorScheme.buttonSecondaryBg },
          size,
          isCompact && styles.compact,
          pressed && styles.pressed,
        ]}
      >
        <LineIcon name={icon} size={isCompact ? 16 : 20} color={color} />
        <FittedText style={[styles.label, { color }, isCompact && styles.small]}>
          {label}
        </FittedText>
      </Pressable>
    );
  });
  if (!scrolls) return <View style={styles.row}>{buttons}</View>;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      contentContainerStyle={styles.row}
    >
      {width > 0 && buttons}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: GAP, paddingHorizontal: SCREEN_PADDING },
  button: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 8,
    borderRadius: RADIUS.control,
  },
  shared: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
  // On a narrow phone the longer words need more than their share.
  compact: { gap: 4, paddingHorizontal: 4, flexBasis: "auto" },
  label: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 20 },
  small: { fontSize: 14 },
  pressed: { opacity: 0.6 },
});
