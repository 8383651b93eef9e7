import { useEffect } from "react";
import { links } from "@/platform/deepLinks";
import { pairingHolder } from "@/walletconnect/pairingHolder";
import { readPairingLink } from "@/walletconnect/pairingLink";

function take(link: string | undefined): void {
  if (link === undefined) return;
  try {
    const uri = readPairingLink(link);
    if (uri) pairingHolder.hold(uri);
  } catch (error) {
    console.error("[WalletConnect] deep link parse error:", error);
  }
}

/** Hands the pairing text of every link that opens the wallet to whoever pairs it. */
export function useWalletConnectLinks(): void {
  useEffect(() => {
    links.launchLink().then(take, () => undefined);
    return links.onLink(take);
  }, []);
}
