// The app's passcode. It is stored nowhere: only a slow, salted form of it, which no other device can use.
import { getDeviceId } from "@/base/config/deviceId";
import { encryptPasscode, matchPasscode } from "@/base/passcode/passcodeHash";
import type { TextKey } from "@/i18n/keys";
import { useUserStore } from "@/user/accounts/useUserStore";

const withDeviceId = async (digits: string) => `${await getDeviceId()}${digits}`;

/** Gives nothing when the digits are the passcode, else the words for the user. */
export async function passcodeErrorKey(digits: string): Promise<TextKey | undefined> {
  const text = await withDeviceId(digits);
  const { passcode, savePasscode } = useUserStore.getState();
  const { match, needsUpgrade } = await matchPasscode(text, passcode);
  if (!match) return "settings:passcode.wrong";
  if (needsUpgrade) {
    // Without a new form the old one goes on to count.
    const stronger = await encryptPasscode(text).catch(() => undefined);
    if (stronger && useUserStore.getState().passcode === passcode) savePasscode(stronger);
  }
  return undefined;
}

/** Rejects, with the old passcode in force, when the new one can't be derived or kept. */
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
