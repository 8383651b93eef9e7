/*
 * Centers an icon, an optional title, a text and optional children in a column that grows to fill
 * its parent.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/**
 * Only the text is required. Without an icon name the mining icon is used, and the title and the
 * area for children are left out when they aren't given.
 */
type Props = { icon?: LineIconName; title?: string; text: string; children?: ReactNode };

/** A page with nothing to show yet. It explains what it's for, and can offer a next step. */
export function EmptyState({ icon = "mining", title, text, children }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.page}>
      <View style={styles.icon}>
        <LineIcon name={icon} size={36} color={colorScheme.primary} />
      </View>
      {title && (
        <Text
          variant="h2"
          role="heading"
          style={[styles.text, { color: colorScheme.lightestGray }]}
        >
          {title}
        </Text>
      )}
      <Text variant="body" style={styles.text}>
        {text}
      </Text>
      {children && <View style={styles.ways}>{children}</View>}
    </View>
  );
}

/**
 * The page centers its items, which would shrink the children's container to its content, so that
 * one sets its full width itself. The icon's radius is half its size, which makes a circle.
 */
const styles = StyleSheet.create({
  page: {
    ...STEP_COLUMN,
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 12,
    padding: SCREEN_PADDING,
  },
  icon: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    marginBottom: 8,
    borderRadius: 40,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  text: { textAlign: "center" },
  ways: { width: "100%", gap: 12, marginTop: 12 },
});
