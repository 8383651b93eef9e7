/*
 * Draws a title bar with optional controls at both ends. Behind them, a pressable layer covers the
 * whole header and dismisses the keyboard. It's rendered first, so the row lies on top, and the
 * row and the title let touches fall through to it. The layer is hidden from screen readers and
 * skipped by the Tab key.
 */
import type { ReactNode } from "react";
import { Keyboard, Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "../text/Text";
import { headerStyle, headerTitleStyle } from "./headerStyle";

type Props = { title: string; headerLeft?: ReactNode; headerRight?: ReactNode };

/** A header that closes the on-screen keyboard when it's pressed anywhere outside its controls. */
export function DismissKeyboardHeader({ title, headerLeft, headerRight }: Props) {
  const { colorMode } = useColorMode();
  // As padding, the inset moves the row below the status bar while the background still reaches
  // the top edge.
  const { top } = useSafeAreaInsets();
  return (
    <View style={[headerStyle[colorMode], { paddingTop: top }]}>
      <Pressable aria-hidden tabIndex={-1} onPress={Keyboard.dismiss} style={styles.ground} />
      <View style={styles.row}>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={1}
          style={[styles.title, headerTitleStyle[colorMode]]}
        >
          {title}
        </Text>
        <View style={styles.left}>{headerLeft}</View>
        <View style={styles.right}>{headerRight}</View>
      </View>
    </View>
  );
}

/**
 * Out of the layout flow, so the title stays centered even if only one side has a control.
 */
const side = { position: "absolute", top: 0, bottom: 0, justifyContent: "center" } as const;

/**
 * `box-none` makes the row ignore touches but not its children. Without it, the row would cover
 * the layer and swallow the presses.
 */
const styles = StyleSheet.create({
  ground: StyleSheet.absoluteFill,
  row: { height: 56, justifyContent: "center", pointerEvents: "box-none" },
  title: { marginHorizontal: 64, textAlign: "center", pointerEvents: "none" },
  left: { ...side, left: 0 },
  right: { ...side, right: 0 },
});
