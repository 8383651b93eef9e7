import { useNavigation } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LinedRows } from "@/ui/layout/LinedRows";
import { PAGE_COLUMN, RADIUS } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { Text } from "@/ui/text/Text";
import { useUserStore } from "@/user/accounts/useUserStore";
import { selectIsTwoFactorEnabled, useTwoFactorStore } from "../../verify/useTwoFactorStore";
import { BiometricLoginSetting } from "./BiometricLoginSetting";
import { ProtectionSwitch } from "./ProtectionSwitch";
import { LinkRow } from "./rows";

export function Security() {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const { bottom } = useSafeAreaInsets();
  const hasPasscode = useUserStore((state) => state.passcode !== "");
  const hasSecondFactor = useTwoFactorStore(selectIsTwoFactorEnabled);
  if (!hasPasscode) {
    return (
      <View style={styles.empty}>
        <Text variant="body" style={styles.centred}>
          {t("security.needsPasscode")}
        </Text>
      </View>
    );
  }
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: bottom + 16 }]}>
      <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
        {t("security.title")}
      </Text>
      <View
        style={[
          styles.card,
          { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider },
        ]}
      >
        <LinedRows lineStyle={{ marginHorizontal: 16, backgroundColor: colorScheme.modalDivider }}>
          <ChangePasscodeSetting />
          <BiometricLoginSetting />
          <TxVerificationSetting />
          <TwoFactorSetting />
          {hasSecondFactor && <TwoFactorSendsSetting />}
        </LinedRows>
      </View>
    </ScrollView>
  );
}

function ChangePasscodeSetting() {
  const { t } = useTranslation("settings");
  const navigation = useNavigation();
  return (
    <LinkRow
      icon="lockReset"
      title={t("changePasscode.title")}
      onPress={() => navigation.navigate("changePasscode")}
    />
  );
}

function TxVerificationSetting() {
  const { t } = useTranslation("settings");
  const isOn = useAppSettingsStore((state) => state.requireTxVerification);
  return (
    <ProtectionSwitch
      icon="lock"
      title={t("txVerification.title")}
      offWarning={t("txVerification.offWarning")}
      isOn={isOn}
      setIsOn={useAppSettingsStore.getState().setRequireTxVerification}
      question={{
        title: t("txVerification.confirmTitle"),
        message: t("txVerification.confirmBody"),
        confirmText: t("txVerification.confirmCta"),
      }}
      modalName={MODAL_NAMES.VERIFY_TX_GATE}
      verification={{
        title: t("common:enterPasscode"),
        promptText: t("txVerification.verifyReason"),
        allowBiometric: false,
      }}
    />
  );
}

function TwoFactorSetting() {
  const { t } = useTranslation("settings");
  const navigation = useNavigation();
  const isOn = useTwoFactorStore(selectIsTwoFactorEnabled);
  return (
    <LinkRow
      icon="shieldKey"
      title={t("twoFactor.title")}
      value={t(isOn ? "twoFactor.statusOn" : "twoFactor.statusOff")}
      onPress={() => navigation.navigate("twoFactorSettings")}
    />
  );
}

function TwoFactorSendsSetting() {
  const { t } = useTranslation("settings");
  const isOn = useTwoFactorStore((state) => state.requireForSends);
  return (
    <ProtectionSwitch
      icon="shieldCheck"
      title={t("twoFactor.sends.title")}
      offWarning={t("twoFactor.sends.offWarning")}
      isOn={isOn}
      setIsOn={useTwoFactorStore.getState().setRequireForSends}
      question={{
        title: t("twoFactor.sends.confirmTitle"),
        message: t("twoFactor.sends.confirmBody"),
        confirmText: t("twoFactor.sends.confirmCta"),
      }}
      modalName={MODAL_NAMES.VERIFY_TWO_FACTOR_SENDS_GATE}
      verification={{ title: t("twoFactor.step.title"), secondFactorOnly: true }}
    />
  );
}

const styles = StyleSheet.create({
  empty: { flex: 1, justifyContent: "center", padding: 32 },
  centred: { textAlign: "center" },
  page: { ...PAGE_COLUMN, padding: 16, gap: 12 },
  card: { overflow: "hidden", borderWidth: 1, borderRadius: RADIUS.card },
});
