// Keeps the pairing text of a link until the service runs: a link that launches the app comes long before.
// A text is paired once; of several that wait, only the newest counts.
type Pair = (uri: string) => Promise<unknown>;

let waiting: string | undefined;
let service: Pair | undefined;

function pairWaiting(): void {
  if (!service || !waiting) return;
  const uri = waiting;
  waiting = undefined;
  service(uri).catch((error: unknown) =>
    console.error("[WalletConnect] deep link pair failed:", error),
  );
}

export const pairingHolder = {
  hold(uri: string): void {
    waiting = uri;
    pairWaiting();
  },
  /** Called when the service has started, with its pairing; without one when it has stopped. */
  serve(pair: Pair | undefined): void {
    service = pair;
    pairWaiting();
  },
};
