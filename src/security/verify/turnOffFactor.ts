// A factor that is asked for and can't be checked would let no payment through. So the device first keeps in mind
// that the factor is off, and only then forgets what it was checked by. What stays behind after a failure is never
// read again.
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
