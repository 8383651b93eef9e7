// The codes of authenticator apps: TOTP (RFC 6238) with SHA-1 and six digits, changing every 30 seconds.
import { hmac } from "@noble/hashes/hmac.js";
import { sha1 } from "@noble/hashes/legacy.js";
import { randomBytes } from "@noble/hashes/utils.js";

export const TOTP_DIGITS = 6;
const TOTP_PERIOD_SECONDS = 30;
const TOTP_SECRET_BYTES = 20;
const TOTP_ISSUER = "Norvane Wallet";
const TOTP_LABEL = "Wallet";

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";

/** Without "=" at the end, as authenticator apps expect. */
export function base32Encode(bytes: Uint8Array): string {
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, "0")).join("");
  const groups = bits.match(/.{1,5}/g) ?? [];
  return groups.map((group) => ALPHABET[parseInt(group.padEnd(5, "0"), 2)]).join("");
}

/** Ignores case, spaces, and "=". Throws on invalid characters. */
export function base32Decode(text: string): Uint8Array {
  const characters = text.toUpperCase().replace(/[\s=]/g, "");
  const bits = Array.from(characters, (character) => {
    const value = ALPHABET.indexOf(character);
    if (value < 0) throw new Error("INVALID_BASE32");
    return value.toString(2).padStart(5, "0");
  });
  const bytes = bits.join("").match(/.{8}/g) ?? [];
  return Uint8Array.from(bytes, (byte) => parseInt(byte, 2));
}

export const generateTotpSecret = (): string => base32Encode(randomBytes(TOTP_SECRET_BYTES));

/** The number of the 30-second step that contains this time. */
export const totpCounter = (nowMs = Date.now()): number =>
  Math.floor(nowMs / 1000 / TOTP_PERIOD_SECONDS);

export function totpCode(secret: string, counter: number): string {
  const message = new DataView(new ArrayBuffer(8));
  message.setBigUint64(0, BigInt(counter));
  const mac = hmac(sha1, base32Decode(secret), new Uint8Array(message.buffer));
  const value = new DataView(mac.buffer, mac.byteOffset).getUint32(mac[19]! & 0xf) & 0x7fffffff;
  return String(value % 10 ** TOTP_DIGITS).padStart(TOTP_DIGITS, "0");
}

type Check = {
  /** How many steps before and after the current one are accepted too, since clocks differ. */
  window?: number;
  /** The last step whose code was used. Codes of this step and earlier ones are no longer accepted. */
  lastCounter?: number;
  nowMs?: number;
};

/** Returns the step that the code belongs to, or undefined if the code isn't valid. */
export function verifyTotp(
  secret: string,
  code: string,
  { window = 1, lastCounter = -1, nowMs = Date.now() }: Check = {},
): number | undefined {
  if (!/^\d{6}$/.test(code)) return undefined;
  const now = totpCounter(nowMs);
  for (
    let counter = Math.max(now - window, lastCounter + 1);
    counter <= now + window;
    counter += 1
  ) {
    if (totpCode(secret, counter) === code) return counter;
  }
  return undefined;
}

type OtpAuth = { secret: string; label?: string; issuer?: string };

/** The content of the QR code that authenticator apps scan. */
export function buildOtpAuthUri({ secret, label = TOTP_LABEL, issuer = TOTP_ISSUER }: OtpAuth) {
  const [from, name] = [encodeURIComponent(issuer), encodeURIComponent(label)];
  const form = `algorithm=SHA1&digits=${TOTP_DIGITS}&period=${TOTP_PERIOD_SECONDS}`;
  return `otpauth://totp/${from}:${name}?secret=${secret}&issuer=${from}&${form}`;
}
