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
/** This many fit side by side on any phone. */
const MAX_WITHOUT_SCROLLING = 4;
/** With more buttons than that, each is at least this wide, and the row scrolls if they don't all fit. */
const MIN_BUTTON_WIDTH = 76;
/** How much of the first hidden button shows, as a hint that there are more. */
const PEEK_WIDTH = 28;

const countFitting = (width: number) => Math.floor((width + GAP) / (MIN_BUTTON_WIDTH + GAP));

/** The actions for a coin or token, on its own screen. Extends from edge to edge. */
export function CoinActions({ actions }: { actions: readonly CoinAction[] }) {
  const { colorScheme } = useColorMode();
  const [width, setWidth] = useState(0);
  // With three or more, full-size buttons would cut off their captions on a narrow phone.
  const isCompact = actions.length > 2;
  const fullWidth = width - 2 * SCREEN_PADDING;
  const fits = actions.length <= Math.max(MAX_WITHOUT_SCROLLING, countFitting(fullWidth));
  const sharedWidth = fits ? fullWidth : width - SCREEN_PADDING - GAP - PEEK_WIDTH;
  const visibleCount = fits ? actions.length : countFitting(sharedWidth);
  const buttons = actions.map(({ label, icon, onPress, disabled = false }, index) => {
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
          index < visibleCount ? styles.shared : styles.next,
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
  if (actions.length <= MAX_WITHOUT_SCROLLING) return <View style={styles.row}>{buttons}</View>;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      contentContainerStyle={styles.row}
    >
      {width > 0 && (
        <>
          <View style={[styles.together, { width: sharedWidth }]}>
            {buttons.slice(0, visibleCount)}
          </View>
          {buttons.slice(visibleCount)}
        </>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: GAP, paddingHorizontal: SCREEN_PADDING },
  together: { flexDirection: "row", gap: GAP },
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
  next: { minWidth: MIN_BUTTON_WIDTH },
  // On a narrow phone, longer captions need more than an equal share of the width.
  compact: { gap: 4, paddingHorizontal: 4, flexBasis: "auto" },
  label: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 20 },
  small: { fontSize: 14 },
  pressed: { opacity: 0.6 },
});
