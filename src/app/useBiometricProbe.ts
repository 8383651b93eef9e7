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

/** What the device can do may have changed since the last start. A failed look leaves the settings alone. */
export const useBiometricProbe = (): void =>
  useEffect(() => void probe().catch(() => undefined), []);
