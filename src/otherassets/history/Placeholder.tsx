import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/** Shown in place of an empty list. */
export function Placeholder({ children }: { children: ReactNode }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={[styles.box, { borderColor: colorScheme.darkGray }]}>
      <Text variant="body" style={styles.text}>
        {children}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    marginHorizontal: SCREEN_PADDING,
    paddingVertical: 24,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderStyle: "dashed",
    borderRadius: RADIUS.dialog,
  },
  text: { textAlign: "center" },
});
