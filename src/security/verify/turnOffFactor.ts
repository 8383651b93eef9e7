// If a factor were still required but could no longer be checked, no payment would get through. So the device first
// saves that the factor is off, and only then deletes its secret or credential. If the deletion fails, what's left is
// never read again.
import { removeCrossDeviceCredential } from "./crossDevicePasskey";
import { removeTotpSecret } from "./totpSecret";
import { useTwoFactorStore } from "./useTwoFactorStore";

const forgetOnceSaved = (forget: () => Promise<void>): Promise<void> =>
  useTwoFactorStore.persist
    .flush()
    .then(forget)
    .catch(() => undefined);

export function turnOffAuthenticator(): Promise<void> {
  useTwoFactorStore.getState().setTotpEnabled(false);
  return forgetOnceSaved(removeTotpSecret);
}

export function turnOffPasskey(): Promise<void> {
  useTwoFactorStore.getState().setCrossDeviceEnabled(false);
  return forgetOnceSaved(removeCrossDeviceCredential);
}
