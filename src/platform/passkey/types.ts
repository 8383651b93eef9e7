/** The fields of a passkey response that the wallet reads, in WebAuthn's JSON format: bytes are base64url. */
type PasskeyCredential<Response> = {
  id: string;
  /** "platform" means this device. */
  authenticatorAttachment?: string | null;
  response: Response;
};

export type NewPasskey = PasskeyCredential<{
  clientDataJSON: string;
  publicKey?: string | null;
  publicKeyAlgorithm?: number | null;
}>;

export type Assertion = PasskeyCredential<{
  clientDataJSON: string;
  authenticatorData: string;
  signature: string;
}>;

/**
 * The system's passkey dialogs. They return null if there's no response. Errors have a `code`, or a message that
 * contains it: "UserCancelled", "NoCredentials", "NotConfigured", "NotSupported", "SecurityError".
 */
export type Passkey = {
  isSupported(): boolean;
  create(options: PublicKeyCredentialCreationOptionsJSON): Promise<NewPasskey | null>;
  get(options: PublicKeyCredentialRequestOptionsJSON): Promise<Assertion | null>;
};
