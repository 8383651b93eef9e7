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
/** As many share the row on any phone. */
const FEW = 4;
/** With more than these, the captions stay large and the last buttons are reached by scrolling. */
const NARROWEST = 76;
/** So much shows of the first one that is out of view, which tells that there is more. */
const GLIMPSE = 28;

const fitting = (width: number) => Math.floor((width + GAP) / (NARROWEST + GAP));

/** What can be done with a coin or token, on its own screen. Reaches from edge to edge. */
export function CoinActions({ actions }: { actions: readonly CoinAction[] }) {
  const { colorScheme } = useColorMode();
  const [width, setWidth] = useState(0);
  // Three buttons of full size would cut their captions on a narrow phone.
  const isCompact = actions.length > 2;
  const whole = width - 2 * SCREEN_PADDING;
  const fits = actions.length <= Math.max(FEW, fitting(whole));
  const shared = fits ? whole : width - SCREEN_PADDING - GAP - GLIMPSE;
  const atOnce = fits ? actions.length : fitting(shared);
  const buttons = actions.map(({ label, icon, onPress, disabled = false }, at) => {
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
          at < atOnce ? styles.shared : styles.next,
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
  if (actions.length <= FEW) return <View style={styles.row}>{buttons}</View>;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      contentContainerStyle={styles.row}
    >
      {width > 0 && (
        <>
          <View style={[styles.together, { width: shared }]}>{buttons.slice(0, atOnce)}</View>
          {buttons.slice(atOnce)}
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
  next: { minWidth: NARROWEST },
  // On a narrow phone the longer words need more than their share.
  compact: { gap: 4, paddingHorizontal: 4, flexBasis: "auto" },
  label: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 20 },
  small: { fontSize: 14 },
  pressed: { opacity: 0.6 },
});
