import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** The hash of the string's UTF-8 bytes, in lowercase. */
export const sha256Hex = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));
