import { base64ToBytes, bytesToBase64 } from "./base64";

export const base64UrlEncode = (bytes: Uint8Array): string =>
  bytesToBase64(bytes).replace(/\+/g, "-").replace(/\//g, "_").replace(/=+$/, "");

/** Only letters, digits, "-", and "_" are allowed. Anything else throws, even padding with "=". */
export function base64UrlDecode(text: string): Uint8Array {
  if (!/^[\w-]*$/.test(text)) throw new Error("INVALID_BASE64URL");
  return base64ToBytes(text.replace(/-/g, "+").replace(/_/g, "/"));
}
