// The app's passcode. It's saved as a slow, salted hash, which includes the device's ID, so it's useless on other
// devices.
import { getDeviceId } from "@/base/config/deviceId";
import { encryptPasscode, matchPasscode } from "@/base/passcode/passcodeHash";
import type { TextKey } from "@/i18n/keys";
import { useUserStore } from "@/user/accounts/useUserStore";

const withDeviceId = async (digits: string) => `${await getDeviceId()}${digits}`;

/** Returns undefined if the passcode is right, otherwise the key of the error message. */
export async function passcodeErrorKey(digits: string): Promise<TextKey | undefined> {
  const text = await withDeviceId(digits);
  const { passcode, savePasscode } = useUserStore.getState();
  const { match, needsUpgrade } = await matchPasscode(text, passcode);
  if (!match) return "settings:passcode.wrong";
  if (needsUpgrade) {
    // Older versions saved a weaker hash. If the new one can't be created, the old one stays valid.
    const stronger = await encryptPasscode(text).catch(() => undefined);
    if (stronger && useUserStore.getState().passcode === passcode) savePasscode(stronger);
  }
  return undefined;
}

/** If the new passcode can't be hashed or saved, this rejects and the old one stays valid. */
export async function storePasscode(digits: string): Promise<void> {
  const derived = await encryptPasscode(await withDeviceId(digits));
  const { passcode, savePasscode } = useUserStore.getState();
  savePasscode(derived);
  try {
    await useUserStore.persist.flush();
  } catch (error) {
    savePasscode(passcode);
    throw error;
  }
}
