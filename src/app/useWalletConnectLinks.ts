/*
 * Sends the link that launched the app and the links that arrive later through one parser. A link
 * that can't be parsed is logged and dropped.
 */
import { useEffect } from "react";
import { deepLinks } from "@/platform/deepLinks";
import { pairingHolder } from "@/walletconnect/pairingHolder";
import { parsePairingLink } from "@/walletconnect/pairingLink";

function receiveLink(link: string | undefined): void {
  if (link === undefined) return;
  try {
    const uri = parsePairingLink(link);
    if (uri) pairingHolder.hold(uri);
  } catch (error) {
    console.error("[WalletConnect] deep link parse error:", error);
  }
}

/** Passes the pairing URI of every link that opens the wallet to `pairingHolder`. */
export function useWalletConnectLinks(): void {
  useEffect(() => {
    // A failed lookup counts as no link. Links that arrive later are still received.
    deepLinks.launchLink().then(receiveLink, () => undefined);
    return deepLinks.onLink(receiveLink);
  }, []);
}
