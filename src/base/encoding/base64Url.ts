import { base64ToBytes, bytesToBase64 } from "./base64";

export const base64UrlEncode = (bytes: Uint8Array): string =>
  bytesToBase64(bytes).replace(/\+/g, "-").replace(/\//g, "_").replace(/=+$/, "");

/** Throws for any text that holds another character, "=" included. */
export function base64UrlDecode(text: string): Uint8Array {
  if (!/^[\w-]*$/.test(text)) throw new Error("INVALID_BASE64URL");
  return base64ToBytes(text.replace(/-/g, "+").replace(/_/g, "/"));
}
