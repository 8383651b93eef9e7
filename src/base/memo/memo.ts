// The memo of a bridge deposit: JSON after a header of eight bytes, encoded as base64.
//   00 10 | length of the JSON (2 bytes) | its CRC-16 (2 bytes) | FF FF | JSON as UTF-8
import { bytesToHex } from "@noble/hashes/utils.js";
import { TRANSACTION_MEMO_MIN_LENGTH } from "../config/constants";
import { base64ToBytes, bytesToBase64 } from "../encoding/base64";
import { crc16 } from "./crc16";

const HEADER_LENGTH = 8;
const BRACE = "{".charCodeAt(0);
/** The fields that a memo can have, in the order that the bridge reads them. Applies to nested records, too. */
const MEMBERS = ["protocol", "action", "from", "to", "recipient", "value", "version", "orderId"];

const twoBytes = (number: number) => [(number >> 8) & 0xff, number & 0xff];

export function encodeMemoToBase64(record: object): string {
  const json = new TextEncoder().encode(JSON.stringify(record, MEMBERS));
  const header = [0x00, 0x10, ...twoBytes(json.length), ...twoBytes(crc16(json)), 0xff, 0xff];
  return bytesToBase64(Uint8Array.from([...header, ...json]));
}

export const base64ToHexString = (text: string): string => bytesToHex(base64ToBytes(text));

const isEncodedMemo = (bytes: Uint8Array): boolean =>
  bytes.length >= HEADER_LENGTH &&
  [0x00, 0x10, ...twoBytes(bytes.length - HEADER_LENGTH)].every(
    (byte, index) => bytes[index] === byte,
  ) &&
  bytes[6] === 0xff &&
  bytes[7] === 0xff;

/**
 * The JSON of a memo: everything after the header, or from the first "{" if there's no header. Empty if there's no
 * JSON.
 */
export function base64ToString(text: string): string {
  const bytes = base64ToBytes(text);
  const start = isEncodedMemo(bytes) ? HEADER_LENGTH : bytes.indexOf(BRACE);
  return start < 0 ? "" : new TextDecoder().decode(bytes.subarray(start));
}

export const isValidBase64 = (text: string): boolean =>
  /^(?:[A-Za-z0-9+/]{4})*(?:[A-Za-z0-9+/]{2}==|[A-Za-z0-9+/]{3}=|[A-Za-z0-9+/]{4})$/.test(text);

/** Only for strings longer than `length`, since it always adds "...". */
export const truncateTXMemoData = (text: string, length = TRANSACTION_MEMO_MIN_LENGTH): string =>
  `${text.slice(0, length)}...`;
