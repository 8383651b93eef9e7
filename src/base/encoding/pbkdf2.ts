import { pbkdf2Async } from "@noble/hashes/pbkdf2.js";
import { sha256, sha512 } from "@noble/hashes/sha2.js";

const HASHES = { "SHA-256": sha256, "SHA-512": sha512 };

type Pbkdf2Params = { hash: keyof typeof HASHES; rounds: number; length: number };

/** False on phones, where PBKDF2 runs in JavaScript and takes much longer. */
export const hasNativePbkdf2 = (): boolean =>
  (globalThis.crypto as Crypto | undefined)?.subtle !== undefined;

/** Runs in the background, or in short steps that don't block the user interface. */
export async function pbkdf2(
  text: string,
  salt: Uint8Array,
  { hash, rounds, length }: Pbkdf2Params,
): Promise<Uint8Array> {
  if (!hasNativePbkdf2()) {
    return pbkdf2Async(HASHES[hash], text, salt, { c: rounds, dkLen: length });
  }
  const { subtle } = globalThis.crypto;
  const input = await subtle.importKey("raw", new TextEncoder().encode(text), "PBKDF2", false, [
    "deriveBits",
  ]);
  const bits = await subtle.deriveBits(
    { name: "PBKDF2", hash, salt: new Uint8Array(salt), iterations: rounds },
    input,
    length * 8,
  );
  return new Uint8Array(bits);
}
