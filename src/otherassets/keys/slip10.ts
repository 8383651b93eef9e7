// Derives ed25519 keys from a seed (SLIP-10). Every step is hardened, since the curve allows no others.
import { hmac } from "@noble/hashes/hmac.js";
import { sha512 } from "@noble/hashes/sha2.js";
import { concatBytes, utf8ToBytes } from "@noble/hashes/utils.js";

type Slip10Node = { privateKey: Uint8Array; chainCode: Uint8Array };

const HARDENED = 2 ** 31;

function stepsOf(path: string): number[] {
  const [root, ...steps] = path.split("/");
  const indexes = steps.map((step) => (/^\d+'$/.test(step) ? Number(step.slice(0, -1)) : HARDENED));
  if (root !== "m" || indexes.some((index) => index >= HARDENED)) {
    throw new Error(`Invalid derivation path: ${path}`);
  }
  return indexes;
}

function nodeOf(key: Uint8Array, data: Uint8Array): Slip10Node {
  const digest = hmac(sha512, key, data);
  return { privateKey: digest.slice(0, 32), chainCode: digest.slice(32) };
}

export function deriveSlip10Ed25519(seed: Uint8Array, path: string): Slip10Node {
  const steps = stepsOf(path);
  return steps.reduce(
    ({ privateKey, chainCode }, index) => {
      const indexBytes = new Uint8Array(4);
      new DataView(indexBytes.buffer).setUint32(0, index + HARDENED);
      return nodeOf(chainCode, concatBytes(Uint8Array.of(0), privateKey, indexBytes));
    },
    nodeOf(utf8ToBytes("ed25519 seed"), seed),
  );
}
