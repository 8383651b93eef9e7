import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import { biometrics } from "@/platform/biometrics";
import {
  readCrossDeviceCredential,
  verifyCrossDevicePasskey,
  type CrossDeviceReason,
} from "./crossDevicePasskey";
import { verifyTotp as findCounter } from "./totp";
import { readTotpSecret } from "./totpSecret";
import { turnOffPasskey } from "./turnOffFactor";
import { selectIsTwoFactorEnabled, useTwoFactorStore } from "./useTwoFactorStore";

export type SecondFactorMethod = "crossDevice" | "totp";
export type TotpResult = "ok" | "invalid" | "missing" | "replayed";

export const CROSS_DEVICE_PROBLEMS: Record<CrossDeviceReason, TextKey> = {
  cancelled: "settings:twoFactor.crossDevice.errors.cancelled",
  failed: "settings:twoFactor.crossDevice.errors.failed",
  invalidated: "settings:twoFactor.crossDevice.errors.invalidated",
  unavailable: "settings:twoFactor.crossDevice.errors.unavailable",
  notConfigured: "settings:twoFactor.crossDevice.errors.notConfigured",
  sameDevice: "settings:twoFactor.crossDevice.errors.sameDevice",
  rejected: "settings:twoFactor.crossDevice.errors.rejected",
};

/** Each code is accepted only once, and never after a later one. */
async function verifyTotp(code: string): Promise<TotpResult> {
  const secret = await readTotpSecret();
  if (!secret) return "missing";
  const counter = findCounter(secret, code);
  if (counter === undefined) return "invalid";
  const { lastAcceptedCounter, setLastAcceptedCounter } = useTwoFactorStore.getState();
  if (counter <= lastAcceptedCounter) return "replayed";
  setLastAcceptedCounter(counter);
  return "ok";
}

async function promptCrossDevice(): ReturnType<typeof verifyCrossDevicePasskey> {
  const credential = await readCrossDeviceCredential();
  return credential ? verifyCrossDevicePasskey(credential) : { ok: false, reason: "invalidated" };
}

/** Anyone who can unlock this device can remove the passkey of a lost device. */
async function recoverLostCrossDevice(): Promise<boolean> {
  const isOwner = await biometrics
    .authenticate(i18n.t("settings:twoFactor.step.recoverPrompt"))
    .catch(() => false);
  if (!isOwner) return false;
  await turnOffPasskey();
  return true;
}

/** The second factors that the user has set up, and the functions that check them. */
export function useSecondFactor() {
  const isTwoFactorEnabled = useTwoFactorStore(selectIsTwoFactorEnabled);
  const hasPasskey = useTwoFactorStore((state) => state.crossDeviceEnabled);
  const hasAuthenticator = useTwoFactorStore((state) => state.totpEnabled);
  const methods: SecondFactorMethod[] = [];
  if (hasPasskey) methods.push("crossDevice");
  if (hasAuthenticator) methods.push("totp");
  return { isTwoFactorEnabled, methods, verifyTotp, promptCrossDevice, recoverLostCrossDevice };
}
