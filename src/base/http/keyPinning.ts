import { useEffect } from "react";
import { keyPinning } from "@/platform/keyPinning";
import { systemAlert } from "@/platform/systemAlert";
import { ENV_CONFIG } from "../config/env";

const OUTDATED =
  "Warning: SSL certificate information may be outdated. Please update the app to the latest version.";

/**
 * Resolves once connections to the configured host are only accepted with its known keys. Does nothing without a
 * configured host, or where pinning isn't available.
 */
export async function initAppSslPinning(): Promise<void> {
  const { PINNED_HOST, PINNED_KEY_HASHES } = ENV_CONFIG;
  if (!keyPinning.available) {
    console.warn("No SSL Pinning available!");
    return;
  }
  const publicKeyHashes = PINNED_KEY_HASHES.split(",").map((hash) => hash.trim());
  if (!PINNED_HOST || !publicKeyHashes[0]) return;
  await keyPinning.start({ [PINNED_HOST]: { includeSubdomains: true, publicKeyHashes } });
}

/** Starts pinning at startup. Requests don't wait for it, so the first ones may be sent without it. */
export function useSSLPinning(): void {
  useEffect(() => {
    initAppSslPinning().catch((error: unknown) => console.error("SSL pinning failed:", error));
  }, []);
}

export function useSSLPinningErrorListener(): void {
  useEffect(() => keyPinning.onFailure(() => systemAlert.show({ message: OUTDATED })), []);
}
