import { base64, base64nopad } from "@scure/base";

/** Blanks and a missing "=" at the end do no harm. Throws when the text is no base64. */
export const base64ToBytes = (text: string): Uint8Array =>
  base64nopad.decode(text.replace(/\s+|=+$/g, ""));

export const bytesToBase64 = (bytes: Uint8Array): string => base64.encode(bytes);
