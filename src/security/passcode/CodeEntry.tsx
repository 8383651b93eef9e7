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
  /** Shown below the field once the code is accepted. */
  correctText?: string;
  autoFocus?: boolean;
  ref?: Ref<TextInput>;
};

/** A code field with a line below it for error messages. */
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
  // Reserves space for the message.
  status: { minHeight: 20 },
  text: { textAlign: "center" },
});
