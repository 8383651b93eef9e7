/*
 * Supplies the page layout and the labeled inputs for forms. A page stacks its children in a
 * scroll view, and each input wraps a text field in the same frame of label, content and hint.
 */
import type { ComponentProps, ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import type { TextKey } from "@/i18n/keys";
import { PasswordField as Masked } from "@/security/PasswordField";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { TextField } from "@/ui/fields/TextField";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/**
 * A form that scrolls clear of the keyboard. The error is shown above the last child, which holds the submit button.
 */
export function FormPage({ error, children }: { error?: TextKey; children: ReactNode[] }) {
  const { t } = useTranslation();
  const { formScroll, keyboardHeight } = useFormScroll();
  // Takes the larger space instead of adding both: a keyboard height of 300 gives at least 312,
  // while a closed keyboard leaves the button padding, or 12 if that's smaller.
  const paddingBottom = Math.max(useBottomCtaPadding(), keyboardHeight + 12);
  // With three children, the first two are followed by the error and then the third. A form needs
  // at least two, because JSX passes a single child as a bare element and not as an array.
  const end = children.length - 1;
  return (
    <ScrollView {...formScroll} contentContainerStyle={[styles.page, { paddingBottom }]}>
      {children.slice(0, end)}
      {error && <FieldMessage>{t(error)}</FieldMessage>}
      {children[end]}
    </ScrollView>
  );
}

type FieldProps = { label: string; hint?: string; children: ReactNode };

export function Field({ label, hint, children }: FieldProps) {
  const { colorScheme } = useColorMode();
  return (
    <View>
      <Text style={[fieldStyle.label, fieldStyle.above, { color: colorScheme.lightestGray }]}>
        {label}
      </Text>
      {children}
      {hint && <Text style={fieldStyle.message}>{hint}</Text>}
    </View>
  );
}

type InputProps = ComponentProps<typeof TextField> & { label: string; hint?: string };

/**
 * The label is given twice, as visible text and as the input's accessible name. The remaining
 * props are spread last, so a caller can override the email defaults.
 */
export const EmailField = ({ label, ...rest }: InputProps) => (
  <Field label={label}>
    <TextField
      aria-label={label}
      autoCapitalize="none"
      autoComplete="email"
      autoCorrect={false}
      keyboardType="email-address"
      {...rest}
    />
  </Field>
);

export const PasswordField = ({ label, hint, ...rest }: InputProps) => (
  <Field label={label} hint={hint}>
    <Masked aria-label={label} {...rest} />
  </Field>
);

const styles = StyleSheet.create({
  page: { ...STEP_COLUMN, flexGrow: 1, gap: 18, padding: SCREEN_PADDING },
});
