import { useEffect } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useBackupPermission } from "@/security/backupPermission";
import { SecretBox } from "@/security/SecretBox";
import { Button } from "@/ui/buttons/Button";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { NoVexaAccount } from "./NoVexaAccount";

/** Shows the layer-2 wallet's private key, but only right after the user has entered the passcode. */
export function VexaBackup() {
  const isPermitted = useBackupPermission();
  const goHome = useGoHome();
  useEffect(() => {
    if (!isPermitted) goHome("vexa");
  });
  return isPermitted ? <PrivateKey /> : null;
}

function PrivateKey() {
  const { t } = useTranslation("vexa");
  const { colorScheme } = useColorMode();
  const copy = useCopyToast();
  const vexaAccount = useVexaAccount(useCurrentAccount()?.name);
  if (!vexaAccount) return <NoVexaAccount text={t("profile.noAccount")} />;
  const { privateKey } = vexaAccount;
  const bottomOffset = DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID;
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text variant="h3" style={{ color: colorScheme.lightestGray }}>
        {t("privateKey")}
      </Text>
      <SecretBox secret={privateKey} />
      <Button
        disabled={!privateKey}
        onPress={() => privateKey && void copy(privateKey, { sensitive: true, bottomOffset })}
      >
        {t("wallet:accountDetails.Copy")}
      </Button>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
});
