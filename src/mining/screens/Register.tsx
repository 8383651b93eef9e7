/*
 * Registers an account at the pool with an email address, a code requested for it, and a password
 * entered twice. The fields share one state object, and the code request and the registration
 * share one error, which any edit removes. Submitting first checks the form locally, then calls
 * the pool, and only after a success shows a toast and goes back.
 */
import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useSecureScreen } from "@/security/lock/ScreenGuard";
import { Button } from "@/ui/buttons/Button";
import { TextField } from "@/ui/fields/TextField";
import { Text } from "@/ui/text/Text";
import { EmailField, Field, FormPage, PasswordField } from "../components/FormPage";
import { VerificationCodeButton } from "../components/VerificationCodeButton";
import { mapApiErrorToI18nKey } from "../pool/apiError";
import { useRegisterMutation, useRequestRegisterCodeMutation } from "../pool/miningQueries";
import type { Registration } from "../pool/poolCalls";
import {
  isRegistrationComplete,
  registrationProblem,
  verificationCodeIn,
} from "../pool/registration";
import { SignInFooter } from "./SignInFooter";

/**
 * The fields are controlled, so each needs a string from the start.
 */
const EMPTY: Registration = { email: "", password: "", confirmPassword: "", verificationCode: "" };

export function Register() {
  useSecureScreen();
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const [form, setForm] = useState(EMPTY);
  const [error, setError] = useState<TextKey>();
  const { mutateAsync: sendCode } = useRequestRegisterCodeMutation();
  const { mutateAsync: register, isPending } = useRegisterMutation();

  // Returns the change handler for one field: `edit("email")` is a function that takes the new
  // text. The verification code's field filters its text before passing it on.
  const edit = (name: keyof Registration) => (text: string) => {
    setError(undefined);
    setForm((before) => ({ ...before, [name]: text }));
  };
  // The code request and the registration must use the same address, so both take this trimmed
  // one. The field keeps what was typed.
  const email = form.email.trim();
  // The promise settles when the request is done, and it resolves even after a failure, because
  // the second handler turns the rejection into the form's error. A success removes an error left
  // by an earlier attempt.
  const requestCode = () =>
    sendCode(email).then(
      () => setError(undefined),
      (failure: unknown) => setError(mapApiErrorToI18nKey(failure)),
    );
  const canSubmit = isRegistrationComplete(form) && !isPending;
  const submit = async () => {
    // The keyboard's submit key on the last field calls this too, regardless of the button's
    // disabled state, so the condition is checked again.
    if (!canSubmit) return;
    // Problems are looked for only now, not while the user is still typing. Without one, `problem`
    // is undefined, and setting it removes the previous error.
    const problem = registrationProblem(form);
    setError(problem);
    if (problem) return;
    try {
      // `email` comes after the spread, so it replaces the untrimmed one. The passwords are sent
      // exactly as typed.
      await register({ ...form, email });
    } catch (failure) {
      // Returning here keeps a failed registration from reaching the success message and the
      // navigation below.
      return setError(mapApiErrorToI18nKey(failure));
    }
    toast.show({ type: "success", position: "bottom", text1: t("register.success") });
    // The user may have left while the request was running. Going back without this check could
    // then close a different screen. The toast is shown either way.
    if (navigation.isFocused()) navigation.goBack();
  };
  return (
    <FormPage error={error}>
      <Text variant="h1" role="heading" style={{ color: colorScheme.lightestGray }}>
        {t("register.title")}
      </Text>
      <EmailField
        label={t("register.email")}
        placeholder={t("register.emailPlaceholder")}
        value={form.email}
        onChangeText={edit("email")}
      />
      <Field label={t("register.verificationCode")}>
        <View style={styles.code}>
          <TextField
            aria-label={t("register.verificationCode")}
            autoComplete="one-time-code"
            keyboardType="number-pad"
            placeholder={t("register.codePlaceholder")}
            value={form.verificationCode}
            onChangeText={(text) => edit("verificationCode")(verificationCodeIn(text))}
            style={styles.digits}
          />
          <VerificationCodeButton onRequest={requestCode} disabled={email === ""} />
        </View>
      </Field>
      <PasswordField
        label={t("register.password")}
        hint={t("register.passwordHint")}
        autoComplete="new-password"
        value={form.password}
        onChangeText={edit("password")}
      />
      <PasswordField
        label={t("register.confirmPassword")}
        autoComplete="new-password"
        value={form.confirmPassword}
        onChangeText={edit("confirmPassword")}
        onSubmitEditing={submit}
      />
      <View>
        <Button loading={isPending} disabled={!canSubmit} onPress={submit}>
          {t("register.submit")}
        </Button>
        <SignInFooter
          text={t("register.footer")}
          link={t("register.footerLink")}
          leadsTo="miningLogin"
        />
      </View>
    </FormPage>
  );
}

const styles = StyleSheet.create({
  code: { flexDirection: "row", gap: 8 },
  // Wide enough for all six digits of the default size, even next to a long countdown.
  digits: { flex: 1, minWidth: 88 },
});
