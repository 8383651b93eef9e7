// Holds the pairing URI of a link until the wallet can pair, since a link that launches the app arrives long before
// that. Each URI is used once, and a newer one replaces one that is still waiting.
type Pair = (uri: string) => Promise<unknown>;

let pendingUri: string | undefined;
let pairWithService: Pair | undefined;

function pairPending(): void {
  if (!pairWithService || !pendingUri) return;
  const uri = pendingUri;
  pendingUri = undefined;
  pairWithService(uri).catch((error: unknown) =>
    console.error("[WalletConnect] deep link pair failed:", error),
  );
}

export const pairingHolder = {
  hold(uri: string): void {
    pendingUri = uri;
    pairPending();
  },
  /** Call this with the pairing function when the wallet is ready, and with undefined when it no longer is. */
  serve(pair: Pair | undefined): void {
    pairWithService = pair;
    pairPending();
  },
};
