/*
 * Draws a text area for an address with an optional heading, an error message and a paste button.
 * It holds no state: typed and pasted text both leave through `onChangeText`, and the field shows
 * the `value` that the parent passes back. The look follows the props: any text gets the
 * monospaced font, a long one gets a taller box, and an error colours the border.
 */
import { StyleSheet, View } from "react-native";
import { clipboardPaste } from "@/app/base/clipboard/clipboard";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { AppColors } from "@/app/base/theme/palette";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/kit/buttons/IconButton";
import { TextAreaField } from "@/ui/kit/fields/TextAreaField";
import { LineIcon } from "@/ui/kit/icons/LineIcon";
import { Text } from "@/ui/kit/text/Text";
import { fontStack } from "@/ui/kit/text/fontStack";
import { FieldMessage } from "./FieldMessage";
import { fieldStyle } from "./formStyle";

type Props = {
  value: string;
  /** Gets every change; what is pasted comes without blanks around it. */
  onChangeText: (address: string) => void;
  /**
   * Also names the field for screen readers; without it, the placeholder does.
   */
  title?: string;
  /** Short, at the other end of the title's line: what kind of address it is. */
  headerAccessory?: string;
  placeholder?: string;
  /**
   * A translation key, not finished text. Its presence alone marks the field as invalid.
   */
  error?: TextKey;
};

/** The recipient of any payment. The form holds the address and judges it. */
export function AddressField({
  value,
  onChangeText,
  title,
  headerAccessory,
  placeholder,
  error,
}: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  // Pasting replaces the whole value instead of inserting at the cursor. Only the ends are
  // trimmed, so " ab cd " arrives as "ab cd".
  const onPaste = async () => onChangeText((await clipboardPaste()).trim());
  return (
    <View>
      {(title || headerAccessory) && (
        <View style={styles.header}>
          <Text style={[fieldStyle.label, { color: colorScheme.lightestGray }]}>{title}</Text>
          <Text numberOfLines={1} style={[styles.accessory, { color: colorScheme.lightBlue }]}>
            {headerAccessory}
          </Text>
        </View>
      )}
      <TextAreaField
        value={value}
        onChangeText={onChangeText}
        aria-label={title ?? placeholder}
        aria-invalid={!!error}
        placeholder={placeholder}
        autoCapitalize="none"
        autoComplete="off"
        autoCorrect={false}
        spellCheck={false}
        style={[
          styles.input,
          !!value && styles.typed,
          value.length > ONE_LINE && styles.whole,
          !!error && { borderColor: colorScheme.redPrimary },
        ]}
      />
      {error && <FieldMessage>{t(error)}</FieldMessage>}
      <View style={styles.actions}>
        <IconButton
          color="ghost"
          IconLeft={PasteIcon}
          style={styles.action}
          textStyle={styles.actionText}
          onPress={onPaste}
        >
          {t("common:paste")}
        </IconButton>
      </View>
    </View>
  );
}

/**
 * Defined outside of the field so that it stays the same component between renders; created
 * inside, it would be mounted anew each time.
 */
const PasteIcon = () => {
  const { colorScheme } = useColorMode();
  return <LineIcon name="paste" size={18} color={colorScheme.primary} />;
};

/** In characters; addresses of the main chain take four lines. */
const ONE_LINE = 45;

/**
 * Later entries in the input's style list win, so the minimum height of `whole` replaces that of
 * `input`: 45 characters keep 64, 46 get 102.
 */
const styles = StyleSheet.create({
  header: { flexDirection: "row", justifyContent: "space-between", gap: 12, marginBottom: 8 },
  accessory: {
    flexShrink: 1,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 20,
    textAlign: "right",
  },
  input: { minHeight: 64, paddingVertical: 10 },
  // For browsers that don't fit the field to its text.
  whole: { minHeight: 102 },
  typed: { fontFamily: fontStack("IBMPlexMono"), fontSize: 13 },
  actions: { flexDirection: "row", gap: 8, marginTop: 10 },
  actionText: { fontSize: 14 },
  action: { flex: 1, paddingVertical: 0, backgroundColor: AppColors.bgBlueTransparent },
});
