// Accounts are derived from their phrase alone. The key that identifies an account contains the public key of its spend
// key, so anyone can check a signature, but only the spend key can make one.
import {
  createHash,
  createPrivateKey,
  createPublicKey,
  type KeyObject,
  sign,
  verify,
} from "node:crypto";

const PRIVATE_KEY_PREFIX = Buffer.from("302e020100300506032b657004220420", "hex");
const PUBLIC_KEY_PREFIX = Buffer.from("302a300506032b6570032100", "hex");

const digest = (purpose: string, secret: string) =>
  createHash("sha512").update(`${purpose}:${secret}`).digest("hex");

/** Hashes the secret first, since spend keys and legacy private keys differ in length. */
const signingKeyOf = (secret: string): KeyObject =>
  createPrivateKey({
    key: Buffer.concat([
      PRIVATE_KEY_PREFIX,
      createHash("sha256").update(secret.toLowerCase()).digest(),
    ]),
    format: "der",
    type: "pkcs8",
  });

export const publicKeyOf = (secret: string): string =>
  createPublicKey(signingKeyOf(secret))
    .export({ format: "der", type: "spki" })
    .subarray(PUBLIC_KEY_PREFIX.length)
    .toString("hex");

/** The public key, padded to 128 digits. */
export function detectorRootKeyOf(spendKeyRootSeed: string): string {
  const publicKey = publicKeyOf(spendKeyRootSeed);
  return publicKey + digest("detector", publicKey).slice(0, 64);
}

/** The seeds that a node needs to read an account. They can't spend. */
export const viewSeeds = (detectorRootKey: string) => ({
  serialNumberRootSeed: digest("serialNumber", detectorRootKey),
  valueRootSeed: digest("value", detectorRootKey),
  valueRootSeedNvt: digest("valueNvt", detectorRootKey),
  publicRandRootSeed: digest("publicRand", detectorRootKey),
});

export function keysOfPhrase(words: readonly string[]) {
  const spendKeyRootSeed = digest("spend", words.join(" "));
  const detectorRootKey = detectorRootKeyOf(spendKeyRootSeed);
  return { detectorRootKey, spendKeyRootSeed, ...viewSeeds(detectorRootKey) };
}

/** 264 hexadecimal digits. Each sequence number has its own key. */
export const legacyPrivateKey = (words: readonly string[], sequenceNumber: number): string =>
  [0, 1, 2]
    .map((part) => digest(`legacy ${sequenceNumber} ${part}`, words.join(" ")))
    .join("")
    .slice(0, 264);

export const signWith = (secret: string, message: Buffer): string =>
  sign(null, message, signingKeyOf(secret)).toString("hex");

/** `key` is a public key or starts with one, as a detector root key does. */
export function isSignedBy(key: string, message: Buffer, signature: string): boolean {
  const publicKey = createPublicKey({
    key: Buffer.concat([PUBLIC_KEY_PREFIX, Buffer.from(key.slice(0, 64), "hex")]),
    format: "der",
    type: "spki",
  });
  return verify(null, message, publicKey, Buffer.from(signature, "hex"));
}
