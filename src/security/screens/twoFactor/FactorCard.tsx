import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { StatusPill, type PillTone } from "./StatusPill";

type Props = {
  icon: LineIconName;
  title: string;
  status: { tone: PillTone; text: string };
  hints?: readonly string[];
  children: ReactNode;
};

/** A second factor with its status and its actions. */
export function FactorCard({ icon, title, status, hints = [], children }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider },
      ]}
    >
      <View style={styles.head}>
        <LineIcon name={icon} size={24} color={colorScheme.lightestGray} />
        <View style={styles.sides}>
          <Text
            role="heading"
            variant="h3"
            style={[styles.title, { color: colorScheme.lightestGray }]}
          >
            {title}
          </Text>
          <StatusPill {...status} />
        </View>
      </View>
      {hints.map((hint) => (
        <Text key={hint} variant="body">
          {hint}
        </Text>
      ))}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12, padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
  head: { flexDirection: "row", alignItems: "center", gap: 10 },
  // If the title and the status don't fit on one line, the status goes below.
  sides: {
    flex: 1,
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 6,
  },
  title: { flexShrink: 1 },
});
