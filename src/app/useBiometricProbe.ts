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
 * Checks at startup whether the device supports biometrics, since that may have changed. If the check fails, the
 * settings stay as they are.
 */
export const useBiometricProbe = (): void =>
  useEffect(() => void probe().catch(() => undefined), []);
