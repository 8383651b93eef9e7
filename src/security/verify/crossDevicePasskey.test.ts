/*
 * Tests registering, storing and checking a passkey on another device, without a real one.
 * `otherDevice` mocks the platform's `create` and `get` with responses that are really signed, so
 * the code under test does its full verification. A test calls it before registering and may call
 * it again with one value changed, to see which reason comes back. The last table covers how
 * platform errors are sorted into reasons.
 */
import { p256 } from "@noble/curves/nist.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { concatBytes, hexToBytes, utf8ToBytes } from "@noble/hashes/utils.js";
import { ENV_CONFIG } from "@/base/config/env";
import { base64UrlEncode } from "@/base/encoding/base64Url";
import { passkey } from "@/platform/passkey";
import type { Assertion, NewPasskey } from "@/platform/passkey/types";
import { secureStore } from "@/platform/secureStore";
import {
  classifyCrossDeviceError,
  readCrossDeviceCredential,
  registerCrossDevicePasskey,
  removeCrossDeviceCredential,
  saveCrossDeviceCredential,
  verifyCrossDevicePasskey,
  type CrossDeviceCredential,
} from "./crossDevicePasskey";

/**
 * One key pair serves the whole file, so a credential registered under one `otherDevice` call
 * matches signatures made under the next.
 */
const key = p256.keygen();
/**
 * `false` asks for the uncompressed form: a format byte and two coordinates of 32 bytes, 65 bytes
 * in all.
 */
const point = p256.getPublicKey(key.secretKey, false);
const spki = concatBytes(hexToBytes("3059301306072a8648ce3d020106082a8648ce3d030107034200"), point);

const clientData = (type: string, challenge: string) =>
  utf8ToBytes(JSON.stringify({ type, challenge, origin: "https://wallet", crossOrigin: false }));

/** Simulates the other device. Each test changes one thing in its response. */
function otherDevice({
  flags = 0x05,
  rpId = ENV_CONFIG.PASSKEY_RP_ID,
  answer = {} as Partial<Assertion & NewPasskey>,
  publicKey = spki as Uint8Array,
  algorithm = -7,
  challenge = undefined as string | undefined,
  signature = undefined as string | undefined,
} = {}) {
  // The challenge from the options is echoed unless a test sets its own. `answer` is spread last,
  // so it can replace top-level fields such as `id`.
  jest.spyOn(passkey, "create").mockImplementation(async (options) => ({
    id: "passkey-1",
    authenticatorAttachment: "cross-platform",
    response: {
      clientDataJSON: base64UrlEncode(
        clientData("webauthn.create", challenge ?? options.challenge),
      ),
      publicKey: base64UrlEncode(publicKey),
      publicKeyAlgorithm: algorithm,
    },
    ...answer,
  }));
  jest.spyOn(passkey, "get").mockImplementation(async (options) => {
    const client = clientData("webauthn.get", challenge ?? options.challenge);
    // Authenticator data is the 32-byte hash of the site's id, one byte of flags and a four-byte
    // counter, here 1, which makes 37 bytes. Another `rpId` therefore changes the hash while the
    // signature still fits the data.
    const data = concatBytes(sha256(utf8ToBytes(rpId)), Uint8Array.of(flags, 0, 0, 0, 1));
    // The signature covers the authenticator data followed by the hash of the client data, as
    // WebAuthn defines it. `lowS: false` leaves the S value as it comes out, so the check has to
    // accept high values too.
    const ownSignature = p256.sign(concatBytes(data, sha256(client)), key.secretKey, {
      format: "der",
      lowS: false,
    });
    return {
      id: "passkey-1",
      response: {
        clientDataJSON: base64UrlEncode(client),
        authenticatorData: base64UrlEncode(data),
        signature: signature ?? base64UrlEncode(ownSignature),
      },
      ...answer,
    };
  });
}

/**
 * Throws the reason if registration fails, so a test stops here and not at a later, less clear
 * expectation.
 */
async function register(): Promise<CrossDeviceCredential> {
  const result = await registerCrossDevicePasskey();
  if (!result.ok) throw new Error(result.reason);
  return result.credential;
}

afterEach(() => jest.restoreAllMocks());

test("a registered passkey passes the check after being saved and read back", async () => {
  otherDevice();
  await saveCrossDeviceCredential(await register());
  const credential = await readCrossDeviceCredential();
  expect(await verifyCrossDevicePasskey(credential!)).toEqual({ ok: true });

  // Some phones report only the key's two coordinates.
  otherDevice({ publicKey: point.subarray(1), algorithm: 0 });
  // Without its format byte the point has 64 bytes, and the algorithm is given as 0. The
  // credential must still equal the one from the full encoding.
  expect(await register()).toEqual(credential);

  await removeCrossDeviceCredential();
  expect(await readCrossDeviceCredential()).toBeUndefined();
  // This is valid JSON, but `publicKey` is a number. The reader has to check the types of the
  // fields, not just parse the text.
  await secureStore.setItem("twoFactor.crossDevicePasskey", '{"credentialId":"a","publicKey":7}');
  expect(await readCrossDeviceCredential()).toBeUndefined();
});

// Each row names the change, the option that makes it and the expected reason. The default flags
// 0x05 combine user presence, 0x01, with user verification, 0x04; the two rows with flags keep one
// bit each, and the check must insist on both.
test.each([
  [
    "a response from this same device",
    { answer: { authenticatorAttachment: "platform" } },
    "sameDevice",
  ],
  ["a response to another challenge", { challenge: "b2xk" }, "rejected"],
  ["another passkey", { answer: { id: "passkey-2" } }, "rejected"],
  ["another site's passkey", { rpId: "elsewhere.example" }, "rejected"],
  ["a response without user verification", { flags: 0x01 }, "rejected"],
  ["a response without a user present", { flags: 0x04 }, "rejected"],
  ["a signature that can't be decoded", { signature: "MEUCIQ==" }, "rejected"],
])("the check rejects %s", async (_, spoilt, reason) => {
  otherDevice();
  const credential = await register();
  // Registration above used the unchanged device. This call replaces its mocks, so only the check
  // meets the altered response.
  otherDevice(spoilt);
  expect(await verifyCrossDevicePasskey(credential)).toEqual({ ok: false, reason });
});

test("a signature by another key is rejected", async () => {
  otherDevice();
  const credential = await register();
  // The response stays correct and the stored key is swapped for another valid one, so the
  // signature comparison alone has to fail.
  const stranger = Buffer.from(p256.getPublicKey(p256.keygen().secretKey, false)).toString("hex");
  expect(await verifyCrossDevicePasskey({ ...credential, publicKey: stranger })).toMatchObject({
    reason: "rejected",
  });
});

// The change is made during registration here. A wrong challenge is `rejected`, while a key that
// can't be used is `failed`. The last row has the right length for two coordinates, so only a test
// against the curve can refuse it.
test.each([
  ["this device", { answer: { authenticatorAttachment: "platform" } }, "sameDevice"],
  ["a response to another challenge", { challenge: "b2xk" }, "rejected"],
  ["another kind of key", { algorithm: -257 }, "failed"],
  ["a point that isn't on the curve", { publicKey: new Uint8Array(64).fill(1) }, "failed"],
])("no passkey is registered from %s", async (_, spoilt, reason) => {
  otherDevice(spoilt);
  expect(await registerCrossDevicePasskey()).toEqual({ ok: false, reason });
});

// Errors arrive as objects with a code, as `Error` instances, as bare strings or as nothing at
// all. In the first row the code is `NotSupported`, yet the message about cancelling decides the
// reason.
test.each([
  [{ code: "NotSupported", message: "User Cancelled it" }, "cancelled"],
  [new Error("NoCredentials"), "invalidated"],
  [{ code: "ERR", message: "RP ID cannot be validated." }, "notConfigured"],
  ["Unsupported", "unavailable"],
  [undefined, "failed"],
])("the error %p is reported as %s", (error, reason) => {
  expect(classifyCrossDeviceError(error)).toBe(reason);
});
