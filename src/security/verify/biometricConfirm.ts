import { BiometricAuth } from "@/base/config/constants";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { biometrics } from "@/platform/biometrics";

/** The user wants biometrics, and the device has them. */
export const selectHasBiometrics = (state: {
  isBiometricSupport: boolean;
  isDeviceSupportBiometric: boolean;
}): boolean => state.isBiometricSupport && state.isDeviceSupportBiometric;

/**
 * The system's prompt that recognises the owner of the device. False when it did not, and when it can't be
 * shown.
 */
export function onAuthenticate(): Promise<boolean> {
  const { typeSupportBiometric } = useAppSettingsStore.getState();
  const how = typeSupportBiometric.includes(BiometricAuth.TOUCH_ID) ? "Touch ID" : "Use Pin";
  return biometrics.authenticate(`${how} for "Norvane Wallet"`).catch(() => false);
}

/** A device that can't tell counts as one without. */
export async function onBiometricSupport() {
  try {
    const compatible = await biometrics.hasHardware();
    return { compatible, typeAuthBiometric: await biometrics.kinds() };
  } catch {
    return { compatible: false, typeAuthBiometric: [] };
  }
}
