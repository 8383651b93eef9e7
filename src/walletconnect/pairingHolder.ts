// Keeps the pairing text of a link until the service runs: a link that launches the app comes long before.
// A text is paired once; of several that wait, only the newest counts.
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
  /** Called when the service has started, with its pairing; without one when it has stopped. */
  serve(pair: Pair | undefined): void {
    pairWithService = pair;
    pairPending();
  },
};
