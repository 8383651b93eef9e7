/*
 * Shows a message in a bordered box whose colors follow its tone and the theme.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";

type Props = { tone?: "error" | "warning" | "info"; children: ReactNode };

/**
 * Without a tone, the message counts as an error, so callers must pass one for anything milder.
 */
export function BrelRemitBanner({ tone = "error", children }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const red = useErrorColor();
  // Built on each render because the colors depend on the current theme. Info has no ground, which
  // leaves the box transparent.
  const toneStyles = {
    error: {
      border: colorScheme.error,
      ground: "rgba(225, 25, 0, 0.08)",
      // On the banner's tint, the usual red would be too pale in the light theme.
      text: colorMode === "light" ? "#B81400" : red,
    },
    warning: {
      border: colorScheme.unconfirmStatus,
      ground: colorScheme.bgYellowTransparent,
      text: colorScheme.lightestGray,
    },
    info: { border: colorScheme.inputBorder, ground: undefined, text: colorScheme.lightestGray },
  };
  const { border, ground, text } = toneStyles[tone];
  // Only errors get the alert role, which lets screen readers announce them when they appear.
  // Warnings and info are read in their normal order.
  return (
    <View
      role={tone === "error" ? "alert" : undefined}
      style={[styles.box, { borderColor: border, backgroundColor: ground }]}
    >
      <Text style={[styles.text, { color: text }]}>{children}</Text>
    </View>
  );
}

/**
 * The cast is there because overflowWrap is a web style that React Native's types don't include.
 * It also means that mistakes in the other text properties aren't reported.
 */
const styles = StyleSheet.create({
  box: { paddingVertical: 10, paddingHorizontal: 12, borderWidth: 1, borderRadius: RADIUS.card },
  // Messages from the service may contain long strings without spaces.
  text: {
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 19,
    overflowWrap: "anywhere",
  } as object,
});
