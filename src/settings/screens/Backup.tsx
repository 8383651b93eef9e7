/*
 * Shows the secret of the current account for as long as useBackupPermission allows it. Backup is
 * the gate: without permission it renders nothing and goes back to the settings page. Secret is
 * mounted only behind that gate, so the account's secret isn't read before.
 */
import { StackActions, useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SecretBox } from "@/security/SecretBox";
import { Button } from "@/ui/buttons/Button";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { isDAZAccount } from "@/user/accounts/account";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useBackupPermission } from "@/security/backupPermission";

/** Shows what's needed to restore the account: its recovery phrase, or the private key of a legacy account. */
export function Backup() {
  const navigation = useNavigation();
  const isPermitted = useBackupPermission();
  // Navigation has to wait for an effect, and the null returned below keeps the secret off the
  // screen until then. The effect also runs if the permission ends while the screen is open.
  useEffect(() => {
    if (!isPermitted) navigation.dispatch(StackActions.popTo("settingsPage"));
  }, [isPermitted, navigation]);
  return isPermitted ? <Secret /> : null;
}

function Secret() {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { bottom } = useSafeAreaInsets();
  const copy = useCopyToast();
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  // Undefined without an account, for another kind of account or if no mnemonic is stored. The
  // copy button is then disabled, unless a legacy account supplies its private key.
  const phrase = account && isDAZAccount(account) ? account.mnemonic?.join(" ") : undefined;
  const shown = isLegacy ? account?.privateKey : phrase;
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: bottom + SCREEN_PADDING }]}>
      <Text variant="h3" style={{ color: colorScheme.lightestGray }}>
        {t(isLegacy ? "importAccount.privateKey" : "importAccount.mnemonicPhrase")}
      </Text>
      <SecretBox secret={shown} />
      <Button disabled={!shown} onPress={() => shown && void copy(shown, { sensitive: true })}>
        {t("accountDetails.Copy")}
      </Button>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
});
