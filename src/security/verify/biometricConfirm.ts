import { BiometricAuth } from "@/base/config/constants";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { biometrics } from "@/platform/biometrics";

/** Whether the user wants biometrics and the device has them. */
export const selectHasBiometrics = (state: {
  isBiometricSupport: boolean;
  isDeviceSupportBiometric: boolean;
}): boolean => state.isBiometricSupport && state.isDeviceSupportBiometric;

/**
 * Shows the system's prompt to authenticate the device's owner. Returns false if that fails or the prompt can't be
 * shown.
 */
export function onAuthenticate(): Promise<boolean> {
  const { typeSupportBiometric } = useAppSettingsStore.getState();
  const how = typeSupportBiometric.includes(BiometricAuth.TOUCH_ID) ? "Touch ID" : "Use Pin";
  return biometrics.authenticate(`${how} for "Norvane Wallet"`).catch(() => false);
}

/** If the device can't report its biometrics, it counts as having none. */
export async function onBiometricSupport() {
  try {
    const compatible = await biometrics.hasHardware();
    return { compatible, typeAuthBiometric: await biometrics.kinds() };
  } catch {
    return { compatible: false, typeAuthBiometric: [] };
  }
}
