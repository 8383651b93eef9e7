// A passkey on another phone or tablet as the second factor. A check passes only if that device has signed the
// challenge created for it. Registration and checks never reject: if they fail, they return the reason.
import { bytesToHex, randomBytes } from "@noble/hashes/utils.js";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { ENV_CONFIG } from "@/base/config/env";
import { base64UrlEncode } from "@/base/encoding/base64Url";
import { passkey } from "@/platform/passkey";
import { secureStore } from "@/platform/secureStore";
import { COSE_ALG_ES256, isValidAssertion, matchesClientData, readP256PublicKey } from "./webAuthn";

const { PASSKEY_RP_ID } = ENV_CONFIG;
const PASSKEY_RP_NAME = "Norvane";
const PASSKEY_USER_NAME = "Norvane Wallet";
const PASSKEY_USER_ID_BYTES = 16;
const PASSKEY_CHALLENGE_BYTES = 32;
const CROSS_DEVICE_TIMEOUT_MS = 180_000;
const CROSS_DEVICE_CREDENTIAL_KEY = "twoFactor.crossDevicePasskey";

export type CrossDeviceCredential = {
  credentialId: string;
  /** The uncompressed P-256 point as lowercase hex. */
  publicKey: string;
};

export type CrossDeviceReason =
  | "cancelled"
  | "invalidated"
  | "notConfigured"
  | "unavailable"
  | "sameDevice"
  | "rejected"
  | "failed";

type Failure = { ok: false; reason: CrossDeviceReason };
const failure = (reason: CrossDeviceReason): Failure => ({ ok: false, reason });

/** The order matters: the error of a canceled check may match other patterns too. */
const REASONS: readonly [RegExp, CrossDeviceReason][] = [
  [/cancel/i, "cancelled"],
  [/NoCredentials/i, "invalidated"],
  [/NotConfigured|SecurityError|BadConfiguration|RP ID cannot be validated/i, "notConfigured"],
  [/NotSupported|Unsupported/i, "unavailable"],
];

export function classifyCrossDeviceError(error: unknown): CrossDeviceReason {
  const { code = "", message = error } = fieldsOf(error);
  const text = `${String(code)} ${String(message)}`;
  return REASONS.find(([pattern]) => pattern.test(text))?.[1] ?? "failed";
}

const isThisDevice = (answer: { authenticatorAttachment?: string | null }): boolean =>
  answer.authenticatorAttachment === "platform";

export const isCrossDevicePasskeySupported = (): boolean =>
  PASSKEY_RP_ID !== "" && passkey.isSupported();

/** Saves nothing. The caller must save the credential. */
export async function registerCrossDevicePasskey(): Promise<
  { ok: true; credential: CrossDeviceCredential } | Failure
> {
  try {
    const challenge = randomBytes(PASSKEY_CHALLENGE_BYTES);
    const answer = await passkey.create({
      rp: { id: PASSKEY_RP_ID, name: PASSKEY_RP_NAME },
      user: {
        id: base64UrlEncode(randomBytes(PASSKEY_USER_ID_BYTES)),
        name: PASSKEY_USER_NAME,
        displayName: PASSKEY_USER_NAME,
      },
      challenge: base64UrlEncode(challenge),
      pubKeyCredParams: [{ type: "public-key", alg: COSE_ALG_ES256 }],
      authenticatorSelection: {
        authenticatorAttachment: "cross-platform",
        residentKey: "required",
        requireResidentKey: true,
        userVerification: "required",
      },
      attestation: "none",
      timeout: CROSS_DEVICE_TIMEOUT_MS,
    });
    if (!answer) return failure("failed");
    if (isThisDevice(answer)) return failure("sameDevice");
    const { clientDataJSON, publicKey, publicKeyAlgorithm } = answer.response;
    if (!matchesClientData(clientDataJSON, "webauthn.create", challenge))
      return failure("rejected");
    const point = readP256PublicKey(publicKey, publicKeyAlgorithm);
    if (!point) return failure("failed");
    return { ok: true, credential: { credentialId: answer.id, publicKey: bytesToHex(point) } };
  } catch (error) {
    return failure(classifyCrossDeviceError(error));
  }
}

export async function verifyCrossDevicePasskey({
  credentialId,
  publicKey,
}: CrossDeviceCredential): Promise<{ ok: true } | Failure> {
  try {
    const challenge = randomBytes(PASSKEY_CHALLENGE_BYTES);
    const answer = await passkey.get({
      rpId: PASSKEY_RP_ID,
      challenge: base64UrlEncode(challenge),
      allowCredentials: [{ type: "public-key", id: credentialId, transports: ["hybrid"] }],
      userVerification: "required",
      timeout: CROSS_DEVICE_TIMEOUT_MS,
    });
    if (!answer) return failure("failed");
    if (isThisDevice(answer)) return failure("sameDevice");
    const isValid =
      answer.id === credentialId &&
      isValidAssertion(answer.response, publicKey, challenge, PASSKEY_RP_ID);
    return isValid ? { ok: true } : failure("rejected");
  } catch (error) {
    return failure(classifyCrossDeviceError(error));
  }
}

export const saveCrossDeviceCredential = (credential: CrossDeviceCredential): Promise<void> =>
  secureStore.setItem(CROSS_DEVICE_CREDENTIAL_KEY, JSON.stringify(credential));

/** Returns undefined if the stored credential can't be read. */
export async function readCrossDeviceCredential(): Promise<CrossDeviceCredential | undefined> {
  try {
    const text = await secureStore.getItem(CROSS_DEVICE_CREDENTIAL_KEY);
    const { credentialId, publicKey } = JSON.parse(text ?? "{}") as Record<string, unknown>;
    return typeof credentialId === "string" && typeof publicKey === "string"
      ? { credentialId, publicKey }
      : undefined;
  } catch {
    return undefined;
  }
}

export const removeCrossDeviceCredential = (): Promise<void> =>
  secureStore.removeItem(CROSS_DEVICE_CREDENTIAL_KEY).catch(() => undefined);
