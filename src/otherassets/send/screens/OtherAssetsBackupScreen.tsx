import { StackActions, useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useBackupPermission } from "@/security/backupPermission";
import { SecretBox } from "@/security/SecretBox";
import { CopyButton } from "@/ui/copy/CopyButton";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";

/** Shows the recovery phrase and the private keys of the wallets on the other chains. */
export function OtherAssetsBackupScreen() {
  const navigation = useNavigation();
  const isPermitted = useBackupPermission();
  useEffect(() => {
    if (!isPermitted) navigation.dispatch(StackActions.popTo("settingsPage"));
  }, [isPermitted, navigation]);
  return isPermitted ? <Secrets /> : null;
}

function Secrets() {
  const { t } = useTranslation("otherAssets");
  const { bottom } = useSafeAreaInsets();
  const account = useCurrentAccount();
  const words = account && isDAZAccount(account) ? account.mnemonic : undefined;
  const networks = useOtherAssetsAccount(account?.name)?.networks ?? {};
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: bottom + SCREEN_PADDING }]}>
      <Section title={t("common:mnemonicPhrase")} secret={words?.join(" ")} />
      {Object.entries(networks).map(([network, { privateKey }]) => (
        <Section
          key={network}
          title={t("profile.privateKeyLabel", { network })}
          secret={privateKey}
        />
      ))}
    </ScrollView>
  );
}

function Section({ title, secret = "" }: { title: string; secret: string | undefined }) {
  const { colorMode, colorScheme } = useColorMode();
  const color = colorMode === "light" ? colorScheme.contentTertiary : colorScheme.contentSecondary;
  return (
    <View style={styles.section}>
      <View style={styles.heading}>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <CopyButton value={secret} isSecret size={16} color={color} />
      </View>
      <SecretBox secret={secret} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
  section: { gap: 8 },
  heading: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { flexShrink: 1, fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 22 },
});
