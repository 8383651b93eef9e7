import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";

type Props = { tone?: "error" | "warning" | "info"; children: ReactNode };

/** A message of the service or of a form. */
export function BrelRemitBanner({ tone = "error", children }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const red = useErrorColor();
  const toneStyles = {
    error: {
      border: colorScheme.error,
      ground: "rgba(225, 25, 0, 0.08)",
      // On its own tint the red of a light page would be too pale.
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
  return (
    <View
      role={tone === "error" ? "alert" : undefined}
      style={[styles.box, { borderColor: border, backgroundColor: ground }]}
    >
      <Text style={[styles.text, { color: text }]}>{children}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { paddingVertical: 10, paddingHorizontal: 12, borderWidth: 1, borderRadius: RADIUS.card },
  // What a service writes may have no blanks.
  text: {
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 19,
    overflowWrap: "anywhere",
  } as object,
});
