import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useSecureScreen } from "@/security/lock/ScreenGuard";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { EmailField, FormPage, PasswordField } from "../components/FormPage";
import { mapApiErrorToI18nKey } from "../pool/apiError";
import { useLoginMutation } from "../pool/miningQueries";
import { SignInFooter } from "./SignInFooter";

export function Login() {
  useSecureScreen();
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  const [error, setError] = useState<TextKey>();
  const { mutateAsync: login, isPending } = useLoginMutation();

  const edit = (set: (text: string) => void) => (text: string) => {
    setError(undefined);
    set(text);
  };
  const canSubmit = email.trim() !== "" && password !== "" && !isPending;
  const submit = async () => {
    if (!canSubmit) return;
    setError(undefined);
    try {
      await login({ email: email.trim(), password });
    } catch (failure) {
      return setError(mapApiErrorToI18nKey(failure));
    }
    if (navigation.isFocused()) navigation.goBack();
  };
  return (
    <FormPage error={error}>
      <View>
        <Text variant="h1" role="heading" style={{ color: colorScheme.lightestGray }}>
          {t("login.title")}
        </Text>
        <Text variant="body">{t("login.subtitle")}</Text>
      </View>
      <EmailField
        label={t("login.email")}
        placeholder={t("login.emailPlaceholder")}
        value={email}
        onChangeText={edit(setEmail)}
      />
      <PasswordField
        label={t("login.password")}
        autoComplete="current-password"
        value={password}
        onChangeText={edit(setPassword)}
        onSubmitEditing={submit}
      />
      <View>
        <Button loading={isPending} disabled={!canSubmit} onPress={submit}>
          {t("login.submit")}
        </Button>
        <SignInFooter
          text={t("login.footer")}
          link={t("login.footerLink")}
          leadsTo="miningRegister"
        />
      </View>
    </FormPage>
  );
}
