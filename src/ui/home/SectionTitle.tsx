/*
 * Renders a string as a heading in the colour scheme's text colour, with the screen's side padding
 * built in, so a parent that pads its own sides would indent it twice.
 */
import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { SCREEN_PADDING } from "../measures/measures";
import { Text } from "../text/Text";

export function SectionTitle({ children }: { children: string }) {
  const { colorScheme } = useColorMode();
  return (
    <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  title: {
    paddingTop: 8,
    paddingHorizontal: SCREEN_PADDING,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 18,
    lineHeight: 24,
  },
});
