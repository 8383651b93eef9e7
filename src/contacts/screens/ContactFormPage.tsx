/*
 * Lays out the nickname, address and note inputs of a contact in a scrolling column, with a submit
 * button fixed below it. The page holds no contact state: text and errors are read from `form`,
 * typing goes back through `form.change`, and the next render shows the result. `Field` wraps each
 * input with its title and error message, and hands the input its accessibility and border props.
 * Saving is left to the caller's `onSubmit`, so adding and editing can share the layout.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { TextField } from "@/ui/fields/TextField";
import { TouchDismissKeyboardWrapper } from "@/ui/keyboard/TouchDismissKeyboardWrapper";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import type { ContactForm } from "./useContactForm";

type Props = {
  form: ContactForm;
  nicknameTitle: string;
  nicknamePlaceholder?: string;
  addressTitle: string;
  /** Above the fields. */
  header?: ReactNode;
  /** Below the address. */
  children?: ReactNode;
  submitText: string;
  /**
   * Can only hold the button back further. Passing true doesn't enable it while the nickname or
   * address is empty.
   */
  canSubmit?: boolean;
  onSubmit: () => void;
};

export function ContactFormPage({
  form,
  nicknameTitle,
  nicknamePlaceholder,
  addressTitle,
  header,
  children,
  submitText,
  canSubmit = true,
  onSubmit,
}: Props) {
  const { t } = useTranslation("addressBook");
  const { bottom } = useSafeAreaInsets();
  const { formScroll, keyboardHeight } = useFormScroll();
  // `change` takes a field name and returns the handler for that field, so `change("nickname")` is
  // called during render and its result is passed to the input.
  const { fields, problems, change } = form;
  // The note isn't part of this check, so a contact can be submitted without one.
  const isEmpty = fields.nickname === "" || fields.address === "";
  // The bottom padding is the larger of the two distances, not their sum. With an inset of 34, a
  // `keyboardHeight` of 0 gives 46, and one of 300 gives 300.
  return (
    <View style={[styles.page, { paddingBottom: Math.max(bottom + 12, keyboardHeight) }]}>
      <ScrollView {...formScroll} contentContainerStyle={styles.scrolled}>
        <TouchDismissKeyboardWrapper>
          <View style={styles.fields}>
            {header}
            <Field title={nicknameTitle} problem={problems.nickname}>
              {(inputProps) => (
                <TextField
                  {...inputProps}
                  value={fields.nickname}
                  onChangeText={change("nickname")}
                  placeholder={nicknamePlaceholder}
                  autoCorrect={false}
                />
              )}
            </Field>
            <Field title={addressTitle} problem={problems.address}>
              {(inputProps) => (
                <TextAreaField
                  {...inputProps}
                  value={fields.address}
                  onChangeText={change("address")}
                  autoCapitalize="none"
                  autoComplete="off"
                  autoCorrect={false}
                  spellCheck={false}
                />
              )}
            </Field>
            {children}
            <Field title={t("note")}>
              {(inputProps) => (
                <TextAreaField
                  {...inputProps}
                  value={fields.note}
                  onChangeText={change("note")}
                  placeholder={t("notePlaceholder")}
                />
              )}
            </Field>
          </View>
        </TouchDismissKeyboardWrapper>
      </ScrollView>
      <Button
        color={isEmpty || !canSubmit ? "dark" : "primary"}
        disabled={isEmpty || !canSubmit}
        onPress={onSubmit}
        style={styles.submit}
      >
        {submitText}
      </Button>
    </View>
  );
}

export function FieldTitle({ children }: { children: string }) {
  const { colorScheme } = useColorMode();
  return <Text style={[styles.title, { color: colorScheme.lightestGray }]}>{children}</Text>;
}

type FieldInputProps = {
  "aria-label": string;
  "aria-invalid": boolean;
  /**
   * Left out entirely when there is no problem, so the input keeps its own border.
   */
  style?: { borderColor: string };
};
type FieldProps = {
  title: string;
  problem?: TextKey;
  /**
   * A function rather than an element, because the props depend on `problem`. Callers spread them
   * first, so a prop written after the spread wins.
   */
  children: (look: FieldInputProps) => ReactNode;
};

function Field({ title, problem, children }: FieldProps) {
  // No namespace is given here, since `problem` can be a key with its own, such as
  // `wallet:send.errorNickname`.
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  return (
    <View>
      <FieldTitle>{title}</FieldTitle>
      {children({
        "aria-label": title,
        "aria-invalid": !!problem,
        ...(problem && { style: { borderColor: colorScheme.redPrimary } }),
      })}
      {problem && <FieldMessage>{t(problem)}</FieldMessage>}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...PAGE_COLUMN },
  scrolled: { flexGrow: 1 },
  fields: { flexGrow: 1, gap: 16, padding: SCREEN_PADDING },
  title: { marginBottom: 8, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  submit: { marginTop: 12, marginHorizontal: SCREEN_PADDING },
});
