/** Host name to the SHA-256 hashes (Base64) of the public keys that it may show. */
type Pins = Record<string, { includeSubdomains?: boolean; publicKeyHashes: string[] }>;

/** Connections to a pinned host that shows another key are refused. */
export type KeyPinning = {
  readonly available: boolean;
  /** Rejects where pinning is not available. */
  start(pins: Pins): Promise<void>;
  /** Gives back the function that stops listening. */
  onFailure(listener: () => void): () => void;
};
