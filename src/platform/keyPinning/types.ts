/** Maps a host name to the SHA-256 hashes (Base64) of the public keys it may use. */
type Pins = Record<string, { includeSubdomains?: boolean; publicKeyHashes: string[] }>;

/** Refuses connections to a pinned host that uses a different key. */
export type KeyPinning = {
  readonly available: boolean;
  /** Rejects if pinning isn't available. */
  start(pins: Pins): Promise<void>;
  /** Returns a function that stops listening. */
  onFailure(listener: () => void): () => void;
};
