// How the app's passcode is stored: as a slow hash with a salt, "pbkdf2-sha256$rounds$salt$key", where salt and key are
// in base64. Six digits have few combinations. Only the rounds make it slow to try them all.
import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, randomBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { base64ToBytes, bytesToBase64 } from "../encoding/base64";
import { hasNativePbkdf2, pbkdf2 } from "../encoding/pbkdf2";

const SCHEME = "pbkdf2-sha256";
const KEY_LENGTH = 32;
const SALT_LENGTH = 16;
// Phones have no native PBKDF2. To keep the wait short, they use fewer rounds. Each hash includes its number of rounds.
const ROUNDS = 600_000;
const ROUNDS_IN_JS = 2_000;
const MAX_ROUNDS = 10_000_000;

const deriveKey = (text: string, salt: Uint8Array, rounds: number) =>
  pbkdf2(text, salt, { hash: "SHA-256", rounds, length: KEY_LENGTH });

/** Compares every byte, so that the time it takes doesn't reveal where two keys differ. */
const isSameKey = (a: Uint8Array, b: Uint8Array): boolean =>
  a.length === b.length &&
  a.reduce((difference, byte, index) => difference | (byte ^ b[index]!), 0) === 0;

/**
 * `text` is the device ID followed by the six digits. Each call returns a different hash, because the salt is random.
 */
export async function encryptPasscode(text: string): Promise<string> {
  const rounds = hasNativePbkdf2() ? ROUNDS : ROUNDS_IN_JS;
  const salt = randomBytes(SALT_LENGTH);
  const key = await deriveKey(text, salt, rounds);
  return [SCHEME, rounds, bytesToBase64(salt), bytesToBase64(key)].join("$");
}

type Match = {
  match: boolean;
  /** The hash has the old format: replace it with `encryptPasscode(text)`. */
  needsUpgrade: boolean;
};

/** Never rejects. A hash that can't be read matches nothing. */
export async function matchPasscode(text: string, stored: string | undefined): Promise<Match> {
  // Earlier versions stored 32 hex digits: MD5 of MD5, without a salt.
  if (/^[0-9a-f]{32}$/i.test(stored ?? "")) {
    const match = bytesToHex(md5(md5(utf8ToBytes(text)))) === stored;
    return { match, needsUpgrade: match };
  }
  const [scheme, rounds, salt, key] = (stored ?? "").split("$");
  const count = Number(rounds);
  if (scheme !== SCHEME || !salt || !key || !(count > 0 && count <= MAX_ROUNDS)) {
    return { match: false, needsUpgrade: false };
  }
  try {
    const derived = await deriveKey(text, base64ToBytes(salt), count);
    return { match: isSameKey(derived, base64ToBytes(key)), needsUpgrade: false };
  } catch (error) {
    console.error("The stored passcode can't be checked:", String(error));
    return { match: false, needsUpgrade: false };
  }
}
