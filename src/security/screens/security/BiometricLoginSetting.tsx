import { BiometricAuth } from "@/app/base/config/constants";
import { useAppSettingsStore } from "@/app/base/settings/useAppSettingsStore";
import { useTranslation } from "@/i18n/useTranslation";
import { biometrics } from "@/platform/biometrics";
import { systemSettings } from "@/platform/systemSettings";
import { onAuthenticate } from "@/security/verify/biometricConfirm";
import { VerifyPasscodeModal } from "@/security/verify/VerifyPasscodeModal";
import { useConfirm } from "@/ui/kit/confirm/useConfirm";
import { MODAL_NAMES } from "@/ui/kit/modals/modalNames";
import { useModal } from "@/ui/kit/modals/useModal";
import { SwitchRow } from "./rows";

/** Only the passcode turns it on or off: whoever has put a finger of his own into this phone knows none. */
export function BiometricLoginSetting() {
  const { t } = useTranslation("common");
  const confirm = useConfirm();
  const { open } = useModal(MODAL_NAMES.VERIFY_BIOMETRIC);
  const isOn = useAppSettingsStore((state) => state.isBiometricSupport);
  const hasFace = useAppSettingsStore((state) =>
    state.typeSupportBiometric.includes(BiometricAuth.FACE_ID),
  );

  const leadToSettings = async () => {
    const notice = {
      title: t("faceIdHasBeenDisabled"),
      message: t("youCanAnableBiometricIDInSettingsLater"),
    };
    if (!systemSettings.canOpen) await confirm({ ...notice, confirmText: t("ok") });
    else if (await confirm({ ...notice, confirmText: t("settings"), cancelText: t("cancel") })) {
      await systemSettings.open();
    }
  };

  const press = async () => {
    const settings = useAppSettingsStore.getState();
    if (settings.isDeviceSupportBiometric) return open();
    const wasAsked = settings.isOpenedModalDevice || !biometrics.hasPrompt;
    if (wasAsked && !settings.isBiometricSupport) return leadToSettings();
    const isOwner = await onAuthenticate();
    settings.setIsOpenedModalDevice(true);
    if (!isOwner) return;
    settings.setIsBiometricSupport(true);
    settings.setIsDeviceSupportBiometric(true);
  };

  return (
    <>
      <SwitchRow
        icon={hasFace ? "faceId" : "fingerprint"}
        title={t("settings:biometricLogin")}
        isOn={isOn}
        onPress={press}
      />
      <VerifyPasscodeModal
        modalName={MODAL_NAMES.VERIFY_BIOMETRIC}
        title={t("enterPasscode")}
        allowBiometric={false}
        onVerified={() => useAppSettingsStore.getState().setIsBiometricSupport(!isOn)}
      />
    </>
  );
}
