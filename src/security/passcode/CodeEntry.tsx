import type { Ref } from "react";
import { Animated, StyleSheet, type TextInput, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { PasscodeField } from "./PasscodeField";
import type { CodeEntryState } from "./useCodeEntry";

type Props = {
  entry: CodeEntryState;
  label: string;
  /** Below the field once the entry is right. */
  correctText?: string;
  autoFocus?: boolean;
  ref?: Ref<TextInput>;
};

/** The field of a code and the line below that says what is wrong with it. */
export function CodeEntry({ entry, label, correctText, autoFocus, ref }: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.entry}>
      <Animated.View style={entry.shakeAnimation}>
        <PasscodeField
          ref={ref}
          label={label}
          cellCount={entry.size}
          value={entry.code}
          onChange={entry.change}
          hasError={entry.problem !== undefined}
          isVerified={entry.isCorrect}
          autoFocus={autoFocus}
        />
      </Animated.View>
      <View accessibilityLiveRegion="polite" style={styles.status}>
        {entry.problem ? (
          <Text variant="body" style={[styles.text, { color: colorScheme.redPrimary }]}>
            {t(entry.problem)}
          </Text>
        ) : (
          entry.isCorrect && (
            <Text variant="body" style={[styles.text, { color: colorScheme.goldLighest }]}>
              {correctText}
            </Text>
          )
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  entry: { alignSelf: "stretch", gap: 12 },
  // Holds its place while there is nothing to say.
  status: { minHeight: 20 },
  text: { textAlign: "center" },
});
