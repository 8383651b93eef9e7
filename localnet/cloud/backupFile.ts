// Encrypts and decrypts backup files. Written from the file format alone, without any of the wallet's code, so that
// each implementation checks the other.
import { createCipheriv, createDecipheriv, pbkdf2Sync, randomBytes } from "node:crypto";
import { z } from "zod";

/**
 * Turns a payload into a password-protected JSON envelope and back. A key derived from the
 * password and a random salt encrypts the payload with AES-GCM, which also authenticates the
 * envelope's metadata. Both directions must therefore produce the same metadata bytes.
 */
const ITERATIONS = 600_000;
const ALGORITHM = "aes-256-gcm";
const [IV_BYTES, TAG_BYTES] = [12, 16];

const deriveKey = (password: string, salt: string, iterations: number) =>
  pbkdf2Sync(password, Buffer.from(salt, "base64"), iterations, 32, "sha256");

export function encryptFile(payload: { createdAt: string }, password: string): string {
  const { createdAt } = payload;
  const salt = randomBytes(32).toString("base64");
  // Must match byte for byte what decryptFile rebuilds: keys in alphabetical order at both levels,
  // no spaces, and neither `encryption` nor `payload`.
  const bound = `{"createdAt":${JSON.stringify(createdAt)},"kdf":{"algo":"pbkdf2-hmac-sha256","dkLen":32,"iterations":${ITERATIONS}},"salt":"${salt}","version":3}`;
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv(ALGORITHM, deriveKey(password, salt, ITERATIONS), iv);
  cipher.setAAD(Buffer.from(bound));
  const text = Buffer.concat([cipher.update(JSON.stringify(payload)), cipher.final()]);
  return JSON.stringify({
    version: 3,
    createdAt,
    kdf: { algo: "pbkdf2-hmac-sha256", iterations: ITERATIONS, dkLen: 32 },
    salt,
    encryption: ALGORITHM,
    payload: Buffer.concat([iv, text, cipher.getAuthTag()]).toString("base64"),
  });
}

export const unencryptedFile = (payload: { createdAt: string }): string =>
  JSON.stringify({
    version: 3,
    createdAt: payload.createdAt,
    encryption: "none",
    payload: Buffer.from(JSON.stringify(payload)).toString("base64"),
  });

const envelopeSchema = z.object({
  version: z.number(),
  createdAt: z.string().optional(),
  kdf: z.looseObject({ iterations: z.int().positive() }),
  salt: z.string(),
  payload: z.string(),
});

/**
 * Recreates the key order used for encryption, so the order of keys in the file itself doesn't
 * matter. Arrays stay as they are.
 */
const sortKeys = (value: unknown): unknown =>
  value instanceof Object && !Array.isArray(value)
    ? Object.fromEntries(
        Object.keys(value)
          .sort()
          .map((key) => [key, sortKeys((value as Record<string, unknown>)[key])]),
      )
    : value;

/** Returns the content of an encrypted file. Throws if the password is wrong or the file was changed. */
export function decryptFile(text: string, password: string): unknown {
  // The schema drops unknown top-level keys such as `encryption`, but the loose `kdf` keeps `algo`
  // and `dkLen`, which are authenticated.
  const { payload, ...file } = envelopeSchema.parse(JSON.parse(text));
  const bytes = Buffer.from(payload, "base64");
  const key = deriveKey(password, file.salt, file.kdf.iterations);
  const decipher = createDecipheriv(ALGORITHM, key, bytes.subarray(0, IV_BYTES));
  decipher.setAAD(Buffer.from(JSON.stringify(sortKeys(file))));
  // The payload is the IV, the ciphertext and the tag: of 100 bytes, the first 12 and last 16 are
  // cut off, leaving 72 to decrypt.
  decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
  // `final` throws if the tag doesn't match, so unverified content never reaches the JSON parser.
  const content = [decipher.update(bytes.subarray(IV_BYTES, -TAG_BYTES)), decipher.final()];
  return JSON.parse(Buffer.concat(content).toString("utf8"));
}
