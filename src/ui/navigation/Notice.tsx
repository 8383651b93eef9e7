/*
 * Shows an exclamation mark in a tinted circle, a heading, a message and the caller's buttons, one
 * below the other. The page is centered while it fits and scrolls when it doesn't.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "../text/Text";

type Props = { title: string; message: string; children?: ReactNode };

/** A full page that explains why there's nothing else to see. `children` are the buttons below the message. */
export function Notice({ title, message, children }: Props) {
  const { colorScheme } = useColorMode();
  // The buttons stand outside the element with the alert role, so that only the texts belong to
  // the announcement.
  return (
    <ScrollView
      style={{ backgroundColor: colorScheme.background }}
      contentContainerStyle={styles.page}
    >
      <View role="alert" style={styles.texts}>
        <Svg width={64} height={64} viewBox="0 0 64 64" fill="none">
          <Circle cx={32} cy={32} r={31} fill={colorScheme.primary} fillOpacity={0.12} />
          <Path
            d="M32 19v17M32 44.5v.1"
            stroke={colorScheme.primary}
            strokeWidth={5}
            strokeLinecap="round"
          />
        </Svg>
        <Text
          role="heading"
          variant="h2"
          style={[styles.text, { color: colorScheme.lightestGray }]}
        >
          {title}
        </Text>
        <Text variant="body" style={styles.text}>
          {message}
        </Text>
      </View>
      <View style={styles.ways}>{children}</View>
    </ScrollView>
  );
}

/**
 * `flexGrow` makes the content at least as high as the scroll view, which gives `justifyContent`
 * room to center it. In a window 360 wide, the padding leaves 360 - 2 × 24 = 312 for the texts.
 */
const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    justifyContent: "center",
    alignSelf: "center",
    width: "100%",
    maxWidth: 400,
    padding: 24,
    gap: 32,
  },
  texts: { alignItems: "center", gap: 12 },
  text: { textAlign: "center" },
  ways: { gap: 12 },
});
