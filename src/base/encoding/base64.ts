import { base64, base64nopad } from "@scure/base";

/** Ignores whitespace and missing padding. Throws if the string isn't base64. */
export const base64ToBytes = (text: string): Uint8Array =>
  base64nopad.decode(text.replace(/\s+/g, "").replace(/=+$/, ""));

export const bytesToBase64 = (bytes: Uint8Array): string => base64.encode(bytes);
