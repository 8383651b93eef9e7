// In a file of its own, because this check needs the whole elliptic-curve library.
import { ed25519 } from "@noble/curves/ed25519.js";
import { decodeSolanaAddress } from "./solanaAddress";

/**
 * Whether the address can have a private key. If it isn't on the curve, it belongs to a program, as token accounts do.
 */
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
