import { Pressable, StyleSheet, View } from "react-native";
import { clipboardPaste } from "@/base/clipboard/clipboard";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useShownSecret } from "@/security/lock/shownSecret";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { tidyRecoveryText } from "../setup/recoveryInput";
import { FieldNote } from "./FieldNote";
import { secretInput } from "./secretInput";

type Props = {
  value: string;
  onChange: (text: string) => void;
  problem: TextKey | undefined;
  /** Says which type of phrase the user has entered. */
  hint: TextKey | undefined;
};

/** The field for a recovery phrase or a private key. */
export function RecoveryField({ value, onChange, problem, hint }: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const shown = useShownSecret(value);
  const label = t("wallet:importAccount.MnemonicPhraseOrPrivateKey");
  const paste = async () => {
    const text = (await clipboardPaste()).trim();
    if (text) onChange(text);
  };
  return (
    <View style={styles.field}>
      <View style={styles.top}>
        <Text variant="body" style={[styles.caption, { color: colorScheme.lightestGray }]}>
          {label}
        </Text>
        <Pressable
          role="button"
          onPress={() => void paste()}
          style={({ pressed }) => [styles.pasteTarget, pressed && styles.pressed]}
        >
          <View style={[styles.paste, { backgroundColor: colorScheme.darkerGray }]}>
            <Text style={[styles.pasteText, { color: colorScheme.lightestGray }]}>
              {t("common:paste")}
            </Text>
          </View>
        </Pressable>
      </View>
      <TextAreaField
        aria-label={label}
        aria-invalid={problem !== undefined}
        placeholder={t("wallet:importAccount.privateKeyOrMnemonicPhrase")}
        value={shown ?? ""}
        onChangeText={(text) => onChange(text.trimStart())}
        onBlur={() => {
          const tidied = tidyRecoveryText(value);
          // `onChange` also shows errors, so don't call it if the user only tabs through the empty field.
          if (tidied !== value) onChange(tidied);
        }}
        style={problem && { borderColor: colorScheme.redPrimary }}
        {...secretInput}
      />
      {hint && <Text style={styles.hint}>{t(hint)}</Text>}
      <FieldNote problem={problem} />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 8 },
  top: { flexDirection: "row", alignItems: "center", gap: 12, marginVertical: -8 },
  caption: { flex: 1 },
  pasteTarget: { minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
  paste: { paddingVertical: 5, paddingHorizontal: 14, borderRadius: 16 },
  pasteText: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
  hint: { fontFamily: "Manrope_500", fontSize: 11, lineHeight: 16, textAlign: "right" },
});
