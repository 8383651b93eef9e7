import { base64ToBytes, bytesToBase64 } from "./base64";

export const base64UrlEncode = (bytes: Uint8Array): string =>
  bytesToBase64(bytes).replace(/\+/g, "-").replace(/\//g, "_").replace(/=+$/, "");

/** Throws if the string contains any other character, including "=". */
export function base64UrlDecode(text: string): Uint8Array {
  if (!/^[\w-]*$/.test(text)) throw new Error("INVALID_BASE64URL");
  return base64ToBytes(text.replace(/-/g, "+").replace(/_/g, "/"));
}
