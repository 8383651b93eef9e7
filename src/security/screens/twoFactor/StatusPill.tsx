import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "@/ui/text/Text";

export type PillTone = "neutral" | "success" | "accent";

export function StatusPill({ tone, text }: { tone: PillTone; text: string }) {
  const { colorScheme } = useColorMode();
  const { ground, caption } = {
    neutral: { ground: colorScheme.darkerGray, caption: colorScheme.text },
    success: { ground: colorScheme.successBg, caption: colorScheme.bonusText },
    accent: { ground: colorScheme.primaryMuted, caption: colorScheme.lightBlue },
  }[tone];
  return (
    <View accessibilityLiveRegion="polite" style={[styles.pill, { backgroundColor: ground }]}>
      <Text variant="caption" style={{ color: caption }}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: { paddingHorizontal: 10, paddingVertical: 4, borderRadius: 12 },
});
