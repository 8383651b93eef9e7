import { utf8ToBytes } from "@noble/hashes/utils.js";
import {
  base32Decode,
  base32Encode,
  buildOtpAuthUri,
  generateTotpSecret,
  totpCode,
  totpCounter,
  verifyTotp,
} from "./totp";

const secret = base32Encode(utf8ToBytes("12345678901234567890"));

// From appendix B of RFC 6238, with only the last six digits.
test.each([
  [59, "287082"],
  [1111111109, "081804"],
  [1111111111, "050471"],
  [1234567890, "005924"],
  [2000000000, "279037"],
  [20000000000, "353130"],
])("at second %d the code is %s", (seconds, code) => {
  expect(totpCode(secret, totpCounter(seconds * 1000))).toBe(code);
});

test("a code is accepted one step early or late, but never twice, and never after a later one", () => {
  const nowMs = 1_700_000_000_000;
  const now = totpCounter(nowMs);
  const taken = (step: number, lastCounter?: number) =>
    verifyTotp(secret, totpCode(secret, now + step), { nowMs, lastCounter });
  expect([-2, -1, 0, 1, 2].map((step) => taken(step))).toEqual([
    undefined,
    now - 1,
    now,
    now + 1,
    undefined,
  ]);
  expect([-1, 0, 1].map((step) => taken(step, now))).toEqual([undefined, undefined, now + 1]);
});

test.each(["12345", "1234567", "12345 ", "12345a", "１２３４５６", ""])(
  "%p isn't accepted as a code",
  (code) => {
    expect(verifyTotp("no secret!", code)).toBeUndefined();
  },
);

test("a secret can contain spaces and lowercase letters, but no invalid characters", () => {
  expect(base32Encode(utf8ToBytes("abc"))).toBe("MFRGG");
  expect(base32Decode(" mfr gg\n===")).toEqual(Uint8Array.from(utf8ToBytes("abc")));
  expect(() => base32Decode("MFRG1")).toThrow("INVALID_BASE32");
  expect(generateTotpSecret()).toMatch(/^[A-Z2-7]{32}$/);
  expect(buildOtpAuthUri({ secret: "MFRGG" })).toBe(
    "otpauth://totp/Norvane%20Wallet:Wallet?secret=MFRGG&issuer=Norvane%20Wallet&algorithm=SHA1&digits=6&period=30",
  );
});
