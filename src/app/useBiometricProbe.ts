import { useEffect } from "react";
import { BiometricAuth } from "@/base/config/constants";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { biometrics } from "@/platform/biometrics";

async function probe(): Promise<void> {
  const kinds = await biometrics.kinds();
  const hasHardware = await biometrics.hasHardware();
  const isEnrolled = await biometrics.isEnrolled();
  await useAppSettingsStore.persist.whenLoaded();
  const { setIsDeviceSupportBiometric, setIsBiometricSupport } = useAppSettingsStore.getState();
  setIsDeviceSupportBiometric(hasHardware && isEnrolled);
  const hasLostFace = kinds.includes(BiometricAuth.FACE_ID) && !hasHardware;
  if (hasLostFace || !biometrics.hasPrompt) setIsBiometricSupport(false);
}

/**
 * The device's capabilities may have changed since the last start. If they can't be read, the settings stay as they
 * are.
 */
export const useBiometricProbe = (): void =>
  useEffect(() => void probe().catch(() => undefined), []);
