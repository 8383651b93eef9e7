/*
 * Checks the backup format from both sides: what the wallet writes must open with a separate
 * implementation, and the reverse. Most of the other tests take a valid file, change one thing and
 * expect a particular error code. The rest cover the order of fields, the checks on a backup's
 * content and the size limit.
 */
import { pbkdf2Sync } from "node:crypto";
import { decryptFile, unencryptedFile, encryptFile } from "../../../localnet/cloud/backupFile";
import {
  BACKUP_MAX_PAYLOAD_BYTES,
  decryptBackup,
  encryptBackup,
  stableStringify,
  type BackupEnvelope,
  type BackupPayload,
  type DeriveKey,
} from "./backupFormat";

const mnemonic = Array.from({ length: 24 }, () => "abandon");
/**
 * The dash and the "ü" in the name take several bytes each in UTF-8, so the tests notice if text
 * and bytes are mixed up.
 */
const payload: BackupPayload = {
  version: 3,
  createdAt: "2026-03-14T09:26:53.000Z",
  accounts: [{ accountType: "DAZ", name: "Ada – ü", privacyLevel: "pseudonym", mnemonic }],
};
const parse = (text: string) => JSON.parse(text) as BackupEnvelope;
/**
 * Two rounds keep the tests fast. The count is stored in the file, so decryption needs no matching
 * option.
 */
const quick = { iterations: 2 };

test("other programs can open the wallet's files, and the wallet can open theirs", async () => {
  const ours = await encryptBackup(payload, "käse-2718", quick);
  expect(decryptFile(JSON.stringify(ours), "käse-2718")).toEqual(payload);
  // Derives a 32-byte key with Node's own PBKDF2, which also shows that a derivation passed in
  // from outside fits the format.
  const native: DeriveKey = async (...terms) => pbkdf2Sync(...terms, 32, "sha256");
  const theirs = parse(encryptFile({ ...payload, createdAt: "now" }, "pass-2718"));
  const read = await decryptBackup(theirs, "pass-2718", { deriveKey: native });
  expect(read).toEqual({ ...payload, createdAt: "now" });
});

// Each row has a name, a change to merge into a valid file, the password to try and the expected
// code. The time and version aren't encrypted, yet changing them makes decryption fail, so the
// format ties them to the content. An absurd number of rounds is reported as an invalid file, not
// as a failed decryption.
test.each<[string, (file: BackupEnvelope) => object, string | null, string]>([
  ["a wrong password", () => ({}), "other", "DECRYPT_FAILED"],
  ["no password", () => ({}), "", "PASSWORD_REQUIRED"],
  ["a changed time", () => ({ createdAt: "later" }), "right", "DECRYPT_FAILED"],
  ["a changed version", () => ({ version: 2 }), "right", "DECRYPT_FAILED"],
  ["an extra field", ({ kdf }) => ({ kdf: { ...kdf, more: 1 } }), "right", "DECRYPT_FAILED"],
  ["fewer rounds", ({ kdf }) => ({ kdf: { ...kdf, iterations: 1 } }), "right", "DECRYPT_FAILED"],
  [
    "far too many rounds",
    ({ kdf }) => ({ kdf: { ...kdf, iterations: 2 ** 31 } }),
    "right",
    "BACKUP_INVALID",
  ],
  ["content that's too short", () => ({ payload: "AAAA" }), "right", "DECRYPT_FAILED"],
  ["no salt", () => ({ salt: undefined }), "right", "BACKUP_INVALID"],
  ["a newer version", () => ({ version: 4, encryption: "none" }), null, "BACKUP_NEWER_VERSION"],
  [
    "encrypted content marked as unencrypted",
    () => ({ encryption: "none" }),
    "right",
    "BACKUP_INVALID",
  ],
])("a file with %s doesn't open", async (_, change, password, code) => {
  const file = await encryptBackup(payload, "right", quick);
  await expect(decryptBackup({ ...file, ...change(file) }, password)).rejects.toThrow(code);
});

test("the order of a file's fields and a missing cipher name don't matter", async () => {
  const file = await encryptBackup(payload, "right", quick);
  // Puts `iterations` first, so the header has the same values in another order. Decryption still
  // succeeds only if the header is serialized independently of that order.
  const { iterations, ...kdf } = file.kdf;
  const turned = { ...file, kdf: { iterations, ...kdf }, encryption: undefined };
  expect(await decryptBackup(turned, "right")).toEqual(payload);
  // Keys are sorted at each level, while arrays keep their order.
  expect(stableStringify({ b: [1, null], a: { d: "é\n", c: true } })).toBe(
    '{"a":{"c":true,"d":"é\\n"},"b":[1,null]}',
  );
});

test.each([
  ["13 words", { accounts: [{ mnemonic: mnemonic.slice(0, 13) }] }],
  ["contacts that aren't a list", { accounts: [], addressBook: {} }],
  ["a contact without a name", { accounts: [], addressBook: [{ contacts: [{ address: "1" }] }] }],
])("a backup with %s is rejected", async (_, content) => {
  // An unencrypted file gets straight to the checks on the content, without a password.
  const file = parse(unencryptedFile({ createdAt: "now", ...content }));
  await expect(decryptBackup(file)).rejects.toThrow("BACKUP_INVALID");
});

test("a backup can hold 64 KiB, but not a byte more", async () => {
  // `length` counts characters, but the limit is in bytes. The dash takes three bytes and the "ü"
  // two, so the text is 1 + 2 = 3 bytes longer than its length, hence `room - 3` below.
  const room = BACKUP_MAX_PAYLOAD_BYTES - JSON.stringify({ ...payload, createdAt: "" }).length;
  // Two characters in the account's name take more than one byte.
  const full = { ...payload, createdAt: "x".repeat(room - 3) };
  await expect(encryptBackup(full, "right", quick)).resolves.toBeDefined();
  // One more "x" is exactly one more byte, which is enough to pass the limit.
  const over = { ...full, createdAt: `${full.createdAt}x` };
  await expect(encryptBackup(over, "right", quick)).rejects.toThrow("BACKUP_TOO_LARGE");
});
