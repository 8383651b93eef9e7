/*
 * Draws one stage of an order's progress as a row with a dot, a label and an optional item at the
 * end. `isDone` selects the colours of both the dot and the label.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";

type Props = {
  isDone: boolean;
  label: string;
  /** Shown at the end of the row, such as how long the stage took. */
  end?: ReactNode;
};

export function StageRow({ isDone, label, end }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const { strong, text } = summaryColors[colorMode];
  const color = isDone ? colorScheme.primary : colorScheme.grayPrimary;
  // React Native doesn't allow bare strings inside a `View`, so a string `end` gets its own
  // `Text`. Other nodes are rendered as they are.
  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text variant="body" style={[styles.text, { color: isDone ? strong : text }]}>
        {label}
      </Text>
      {typeof end === "string" ? (
        <Text variant="body" style={{ color: text }}>
          {end}
        </Text>
      ) : (
        end
      )}
    </View>
  );
}

/**
 * A radius of 5 on a 10 by 10 box makes a circle. The label's `flex: 1` pushes `end` to the edge.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 10 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  text: { flex: 1, fontFamily: "Manrope_500", lineHeight: 20 },
});
