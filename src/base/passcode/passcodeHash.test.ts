import { encryptPasscode, matchPasscode } from "./passcodeHash";

const entry = "9774d56d682e549c123456";

const withoutNativeDerivation = async <T>(run: () => Promise<T>): Promise<T> => {
  const subtle = jest.spyOn(globalThis.crypto, "subtle", "get");
  subtle.mockReturnValue(undefined as unknown as SubtleCrypto);
  return run().finally(() => subtle.mockRestore());
};

test("a stored passcode only matches its own digits, and no two hashes are the same", async () => {
  const [first, second] = [await encryptPasscode(entry), await encryptPasscode(entry)];
  expect(first).not.toBe(second);
  expect(first).not.toContain("123456");
  for (const stored of [first, second]) {
    expect(await matchPasscode(entry, stored)).toEqual({ match: true, needsUpgrade: false });
  }
  expect((await matchPasscode(`${entry.slice(0, -1)}7`, first)).match).toBe(false);
});

test("a passcode stored without native PBKDF2 matches with and without it", async () => {
  const stored = await withoutNativeDerivation(() => encryptPasscode(entry));
  expect((await matchPasscode(entry, stored)).match).toBe(true);
  expect((await withoutNativeDerivation(() => matchPasscode(entry, stored))).match).toBe(true);
});

test("a passcode stored by an earlier version still matches, and has to be stored again", async () => {
  // md5 of the 16 bytes of md5("9774d56d682e549c123456")
  const stored = "8e59f130c499d139c84ec4e9ec2a6fb0";
  expect(await matchPasscode(entry, stored)).toEqual({ match: true, needsUpgrade: true });
  expect(await matchPasscode(`${entry}0`, stored)).toEqual({ match: false, needsUpgrade: false });
});

test.each([
  undefined,
  "",
  "123456",
  "pbkdf2-sha256$600000$c2FsdA==",
  "pbkdf2-sha256$1$not base64!$a2V5",
  "pbkdf2-sha256$99999999999$c2FsdA==$a2V5",
  "pbkdf2-sha256$1.5$c2FsdA==$a2V5",
])("a stored value of %p matches nothing", async (stored) => {
  jest.spyOn(console, "error").mockImplementation(() => undefined);
  expect(await matchPasscode(entry, stored)).toEqual({ match: false, needsUpgrade: false });
});
