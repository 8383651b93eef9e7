/** What the answers hold that the wallet reads, in WebAuthn's JSON form: bytes are base64url. */
type PasskeyCredential<Response> = {
  id: string;
  /** "platform" is this very device. */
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
 * The system's passkey dialogs. Without an answer they give null. A failure carries a `code` or a message
 * that names it: "UserCancelled", "NoCredentials", "NotConfigured", "NotSupported", "SecurityError".
 */
export type Passkey = {
  isSupported(): boolean;
  create(options: PublicKeyCredentialCreationOptionsJSON): Promise<NewPasskey | null>;
  get(options: PublicKeyCredentialRequestOptionsJSON): Promise<Assertion | null>;
};
