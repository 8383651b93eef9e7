import { StackActions, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useTranslation } from "@/i18n/useTranslation";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { onAuthenticate, onBiometricSupport } from "../verify/biometricConfirm";
import { BiometricConfirmModal } from "./BiometricConfirmModal";
import { PasscodePage } from "./PasscodePage";
import type { SecurityRoutes } from "./routes";
import { usePasscodeSteps } from "./usePasscodeSteps";

/** The first step of setting up the first account. The passcode takes effect once it has been entered twice. */
export function SetPasscode() {
  const { t } = useTranslation("settings");
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<SecurityRoutes, "setPasscode">>();
  const [isOffered, offer] = useModalToggle();

  const continueSetup = () => {
    offer.off();
    if (!params?.redirectScreen || !navigation.isFocused()) return;
    navigation.dispatch(StackActions.replace("enableTwoFactor", params));
  };

  const offerBiometrics = async () => {
    const { compatible, typeAuthBiometric } = await onBiometricSupport();
    const { setTypeSupportBiometric, setIsDeviceSupportBiometric } = useAppSettingsStore.getState();
    setTypeSupportBiometric(typeAuthBiometric);
    setIsDeviceSupportBiometric(compatible);
    if (compatible) offer.on();
    else continueSetup();
  };

  const { step, entry } = usePasscodeSteps({
    first: "create",
    whenUnmatched: "settings:passcode.wrong",
    onStored: () => void offerBiometrics(),
  });

  const confirm = async () => {
    const isOwner = await onAuthenticate();
    const { setIsDeviceSupportBiometric, setIsOpenedModalDevice } = useAppSettingsStore.getState();
    setIsDeviceSupportBiometric(true);
    setIsOpenedModalDevice(true);
    if (isOwner) continueSetup();
  };
  const decline = () => {
    const { setIsDeviceSupportBiometric, setIsBiometricSupport } = useAppSettingsStore.getState();
    setIsBiometricSupport(false);
    setIsDeviceSupportBiometric(false);
    continueSetup();
  };

  return (
    <>
      <PasscodePage
        heading={t(step === "confirm" ? "passcode.confirm" : "passcode.create")}
        hint={t("passcode.setPasscodeMsg")}
        entry={entry}
      />
      <BiometricConfirmModal isOpen={isOffered} onAuthenticate={confirm} onCancel={decline} />
    </>
  );
}
