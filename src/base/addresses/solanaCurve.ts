// Apart from the other address rules: it takes the whole curve to tell.
import { ed25519 } from "@noble/curves/ed25519.js";
import { decodeSolanaAddress } from "./solanaAddress";

/** Whether the address can have a key. One off the curve belongs to a program, such as a token account. */
export function isSolanaOnCurveAddress(text: string): boolean {
  const publicKey = decodeSolanaAddress(text);
  if (!publicKey) return false;
  try {
    ed25519.Point.fromBytes(publicKey, true);
    return true;
  } catch {
    return false;
  }
}
