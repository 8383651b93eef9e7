import { bytesToBase64 } from "../encoding/base64";
import { crc16 } from "./crc16";
import {
  base64ToHexString,
  base64ToString,
  encodeMemoToBase64,
  isValidBase64,
  truncateTXMemoData,
} from "./memo";
import { isValidSenderMd5, isValidTransactionMemo } from "./paymentRequest";

const bytes = (text: string) => new TextEncoder().encode(text);

test("the checksum is CRC-16/XMODEM", () => {
  expect(crc16(bytes("123456789"))).toBe(0x31c3);
});

test.each([
  ["one field", { action: "deposit" }, "001000147252ffff", '{"action":"deposit"}'],
  ["no known field", { note: "x" }, "001000027b99ffff", "{}"],
  [
    "nested, unordered, and unknown fields",
    { value: "0x5", to: { to: "b", note: 1 }, note: "x", from: "a", action: "deposit" },
    undefined,
    '{"action":"deposit","from":"a","to":{"to":"b"},"value":"0x5"}',
  ],
  ["multi-byte characters", { recipient: "Zoë 金" }, "00100018", '{"recipient":"Zoë 金"}'],
])(
  "a memo is encoded with a header, and its known fields can be read back: %s",
  (_, record, header, json) => {
    const memo = encodeMemoToBase64(record);
    expect(isValidBase64(memo)).toBe(true);
    expect(base64ToHexString(memo)).toMatch(new RegExp(`^${header ?? "0010"}`));
    expect(base64ToString(memo)).toBe(json);
  },
);

test("a memo is encoded the way the bridge expects", () => {
  expect(encodeMemoToBase64({ action: "deposit" })).toBe(
    "ABAAFHJS//97ImFjdGlvbiI6ImRlcG9zaXQifQ==",
  );
});

test.each([
  ["another kind of header", [1, 2, ...bytes('{"a":1}')], '{"a":1}'],
  ["a wrong length", [0, 16, 0, 9, 0, 0, 255, 255, ...bytes("{}")], "{}"],
  ["no header, and multi-byte characters", bytes('{"note":"Zoë 👋"}'), '{"note":"Zoë 👋"}'],
  ["plain text instead of JSON", [...bytes("hello")], ""],
])("only the JSON is read from a memo with %s", (_, content, text) => {
  expect(base64ToString(bytesToBase64(Uint8Array.from(content)))).toBe(text);
});

test.each([
  ["", false],
  ["abc", false],
  ["ab=c", false],
  ["ab c", false],
  ["abcd\n", false],
  ["abcd", true],
  ["ab==", true],
  ["abcdabc=", true],
])("%p is valid base64: %p", (text, valid) => {
  expect(isValidBase64(text)).toBe(valid);
});

test("a payment request needs a recipient and a fee, and can be limited to one sender", () => {
  const request = { recipient: "kel1", amountOfKelv: "0", amountOfGasFee: 0.02 };
  expect(isValidTransactionMemo(request)).toBe(true);
  expect(isValidTransactionMemo({ ...request, amountOfGasFee: 0 })).toBe(false);
  expect(isValidTransactionMemo({ ...request, recipient: "" })).toBe(false);
  expect(isValidSenderMd5("900150983cd24fb0d6963f7d28e17f72", "abc")).toBe(true);
  expect(isValidSenderMd5("900150983CD24FB0D6963F7D28E17F72", "abc")).toBe(false);
  expect(isValidSenderMd5("900150983cd24fb0d6963f7d28e17f72", "abd")).toBe(false);
  expect(truncateTXMemoData("x".repeat(90))).toBe(`${"x".repeat(84)}...`);
});
