import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useKeyboardCover } from "@/ui/keyboard/useKeyboardCover";
import { Text } from "@/ui/text/Text";
import { CodeEntry } from "../passcode/CodeEntry";
import type { CodeEntryState } from "../passcode/useCodeEntry";

type Props = { heading: string; hint: string; entry: CodeEntryState; autoFocus?: boolean };

/** The page for setting or changing the passcode. */
export function PasscodePage({ heading, hint, entry, autoFocus }: Props) {
  const { colorScheme } = useColorMode();
  const keyboard = useKeyboardCover();
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={{ marginBottom: keyboard }}
      contentContainerStyle={styles.page}
    >
      <View accessibilityLiveRegion="polite" style={styles.texts}>
        <Text
          role="heading"
          variant="h2"
          style={[styles.text, { color: colorScheme.lightestGray }]}
        >
          {heading}
        </Text>
        <Text variant="body" style={styles.text}>
          {hint}
        </Text>
      </View>
      <View style={styles.field}>
        <CodeEntry entry={entry} label={heading} autoFocus={autoFocus} />
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, padding: 16, paddingTop: 32, gap: 24 },
  texts: { gap: 8 },
  text: { textAlign: "center" },
  field: { flexGrow: 1, justifyContent: "center" },
});
