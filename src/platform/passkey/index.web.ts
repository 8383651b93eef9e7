import type { Assertion, NewPasskey, Passkey } from "./types";

/** Browsers report a refusal and a timeout the same way. To the user, both mean that the check wasn't completed. */
const CODES: Record<string, string> = {
  NotAllowedError: "UserCancelled",
  AbortError: "UserCancelled",
};

async function requestCredential<Answer>(
  credential: Promise<Credential | null>,
): Promise<Answer | null> {
  try {
    const given = (await credential) as PublicKeyCredential | null;
    return given ? (given.toJSON() as unknown as Answer) : null;
  } catch (error) {
    const { name, message } = error as Error;
    throw Object.assign(new Error(message), { code: CODES[name] ?? name });
  }
}

export const passkey = {
  isSupported: () =>
    typeof PublicKeyCredential !== "undefined" &&
    typeof PublicKeyCredential.parseCreationOptionsFromJSON === "function",
  create: async (options) => {
    const publicKey = PublicKeyCredential.parseCreationOptionsFromJSON(options);
    return requestCredential<NewPasskey>(navigator.credentials.create({ publicKey }));
  },
  get: async (options) => {
    const publicKey = PublicKeyCredential.parseRequestOptionsFromJSON(options);
    return requestCredential<Assertion>(navigator.credentials.get({ publicKey }));
  },
} satisfies Passkey;
