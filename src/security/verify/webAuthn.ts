// Checks the responses of a passkey on another device. The wallet has no server that could do it.
import { p256 } from "@noble/curves/nist.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, concatBytes, hexToBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { base64UrlDecode, base64UrlEncode } from "@/base/encoding/base64Url";

/** ECDSA on P-256 with SHA-256. */
export const COSE_ALG_ES256 = -7;

/** The header of an uncompressed P-256 key in the standard format for public keys (SPKI). */
const P256_KEY_HEADER = "3059301306072a8648ce3d020106082a8648ce3d030107034200";

const USER_PRESENT = 0x01;
const USER_VERIFIED = 0x04;

type ClientDataType = "webauthn.create" | "webauthn.get";

export function matchesClientData(
  clientDataJSON: string,
  type: ClientDataType,
  challenge: Uint8Array,
): boolean {
  try {
    const text = new TextDecoder().decode(base64UrlDecode(clientDataJSON));
    const data = JSON.parse(text) as { type?: unknown; challenge?: unknown } | null;
    return data?.type === type && data.challenge === base64UrlEncode(challenge);
  } catch {
    return false;
  }
}

/** Returns the uncompressed point, or undefined for any other kind of key. Some phones report only X and Y. */
export function readP256PublicKey(
  reported: string | null | undefined,
  algorithm: number | null | undefined,
): Uint8Array | undefined {
  try {
    const bytes = base64UrlDecode(reported ?? "");
    const isFullKey =
      algorithm === COSE_ALG_ES256 && bytesToHex(bytes.subarray(0, 26)) === P256_KEY_HEADER;
    const point =
      bytes.length === 64 ? concatBytes(Uint8Array.of(4), bytes) : isFullKey && bytes.subarray(26);
    if (!point || point.length !== 65) return undefined;
    p256.Point.fromBytes(point).assertValidity();
    return point;
  } catch {
    return undefined;
  }
}

type AssertionResponse = { clientDataJSON: string; authenticatorData: string; signature: string };

/** `publicKey` is the uncompressed point in hex. */
export function isValidAssertion(
  answer: AssertionResponse,
  publicKey: string,
  challenge: Uint8Array,
  rpId: string,
): boolean {
  if (!matchesClientData(answer.clientDataJSON, "webauthn.get", challenge)) return false;
  try {
    const data = base64UrlDecode(answer.authenticatorData);
    const isOurs = bytesToHex(data.subarray(0, 32)) === bytesToHex(sha256(utf8ToBytes(rpId)));
    const wanted = USER_PRESENT | USER_VERIFIED;
    if (!isOurs || ((data[32] ?? 0) & wanted) !== wanted) return false;
    const signed = concatBytes(data, sha256(base64UrlDecode(answer.clientDataJSON)));
    // Every signature has two valid values of S, and other devices may use either one.
    const options = { format: "der", lowS: false } as const;
    return p256.verify(base64UrlDecode(answer.signature), signed, hexToBytes(publicKey), options);
  } catch {
    return false;
  }
}
