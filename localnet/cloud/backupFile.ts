// How a backup file is sealed and opened. Written from the form of the file alone, with none of the wallet's code: what
// one writes and the other reads is a proof for both.
import { createCipheriv, createDecipheriv, pbkdf2Sync, randomBytes } from "node:crypto";
import { z } from "zod";

const ITERATIONS = 600_000;
const ALGORITHM = "aes-256-gcm";
const [IV, TAG] = [12, 16];

const keyOf = (password: string, salt: string, iterations: number) =>
  pbkdf2Sync(password, Buffer.from(salt, "base64"), iterations, 32, "sha256");

export function encryptFile(payload: { createdAt: string }, password: string): string {
  const { createdAt } = payload;
  const salt = randomBytes(32).toString("base64");
  const bound = `{"createdAt":${JSON.stringify(createdAt)},"kdf":{"algo":"pbkdf2-hmac-sha256","dkLen":32,"iterations":${ITERATIONS}},"salt":"${salt}","version":3}`;
  const iv = randomBytes(IV);
  const cipher = createCipheriv(ALGORITHM, keyOf(password, salt, ITERATIONS), iv);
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

export const plain = (payload: { createdAt: string }): string =>
  JSON.stringify({
    version: 3,
    createdAt: payload.createdAt,
    encryption: "none",
    payload: Buffer.from(JSON.stringify(payload)).toString("base64"),
  });

const envelope = z.object({
  version: z.number(),
  createdAt: z.string().optional(),
  kdf: z.looseObject({ iterations: z.int().positive() }),
  salt: z.string(),
  payload: z.string(),
});

const inOrder = (value: unknown): unknown =>
  value instanceof Object && !Array.isArray(value)
    ? Object.fromEntries(
        Object.keys(value)
          .sort()
          .map((key) => [key, inOrder((value as Record<string, unknown>)[key])]),
      )
    : value;

/** What an encrypted file holds. Throws for a wrong password and for a file that somebody has changed. */
export function decryptFile(text: string, password: string): unknown {
  const { payload, ...file } = envelope.parse(JSON.parse(text));
  const bytes = Buffer.from(payload, "base64");
  const key = keyOf(password, file.salt, file.kdf.iterations);
  const decipher = createDecipheriv(ALGORITHM, key, bytes.subarray(0, IV));
  decipher.setAAD(Buffer.from(JSON.stringify(inOrder(file))));
  decipher.setAuthTag(bytes.subarray(-TAG));
  const content = [decipher.update(bytes.subarray(IV, -TAG)), decipher.final()];
  return JSON.parse(Buffer.concat(content).toString("utf8"));
}
