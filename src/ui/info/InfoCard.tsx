import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "../icons/LineIcon";
import { TOUCH_SIZE } from "../measures/measures";
import { FittedText } from "../text/FittedText";
import { Text } from "../text/Text";

type CardProps = {
  title: string;
  /** At the right end of the title's line. */
  action?: ReactNode;
  /** `InfoRow`s. Set `isFirst` on the first one, so that there's no line above it. */
  children: ReactNode;
};

/** Facts about an account under a title. */
export function InfoCard({ title, action, children }: CardProps) {
  const { colorScheme } = useColorMode();
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.borderSubtle },
      ]}
    >
      <View style={styles.header}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {action}
      </View>
      {children}
    </View>
  );
}

type RowProps = {
  label: string;
  value?: string;
  /** For addresses and keys. */
  mono?: boolean;
  primary?: boolean;
  /** Opens the full value. Makes the whole row a button. */
  onShowDetail?: () => void;
  isFirst?: boolean;
  /** Shown instead of the value. */
  children?: ReactNode;
};

/** Shortened addresses and keys stay on one line. Full ones wrap. */
const MAX_LINE_LENGTH = 32;

export function InfoRow({
  label,
  value,
  mono = false,
  primary = false,
  onShowDetail,
  isFirst = false,
  children,
}: RowProps) {
  const { colorScheme } = useColorMode();
  const Value = mono && (value?.length ?? 0) <= MAX_LINE_LENGTH ? FittedText : Text;
  const line = !isFirst && { borderTopWidth: 1, borderTopColor: colorScheme.borderSubtle };
  const content = (
    <>
      <Text style={styles.label}>{label}</Text>
      <View style={styles.value}>
        {children ?? (
          <Value
            style={[
              styles.valueText,
              { color: colorScheme.lightestGray },
              mono && styles.mono,
              primary && [styles.primary, { color: colorScheme.lightBlue }],
            ]}
          >
            {value}
          </Value>
        )}
        {onShowDetail && <LineIcon name="chevronRight" size={16} color={colorScheme.text} />}
      </View>
    </>
  );
  if (!onShowDetail) return <View style={[styles.row, line]}>{content}</View>;
  return (
    <Pressable
      role="button"
      onPress={onShowDetail}
      style={({ pressed }) => [styles.row, line, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 14, paddingVertical: 6, borderWidth: 1, borderRadius: 14 },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  title: {
    paddingVertical: 8,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 1,
    textTransform: "uppercase",
  },
  // The value goes below its label if they don't both fit on one line.
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    columnGap: 12,
    minHeight: TOUCH_SIZE,
    paddingVertical: 8,
  },
  pressed: { opacity: 0.6 },
  label: { flexShrink: 1, fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18 },
  value: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "flex-end",
    gap: 6,
    flexShrink: 1,
    maxWidth: "100%",
    marginLeft: "auto",
  },
  valueText: {
    flexShrink: 1,
    // Otherwise, an address that doesn't fit would overlap its label in browsers.
    minWidth: 0,
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 18,
    textAlign: "right",
  },
  mono: { fontFamily: "IBMPlexMono_500", fontSize: 12 },
  primary: { fontFamily: "SpaceGrotesk_600", fontSize: 14 },
});
