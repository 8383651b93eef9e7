// The shelf of a feature whose code comes late. The start of the app hands in how to fetch it, so that nothing heavy
// may stand here.
import type { TransferShelf } from "./keptTransfer";

type FetchShelf = () => Promise<TransferShelf>;

let fetchShelf: FetchShelf | undefined;

export const setLateShelf = (fetch: FetchShelf): void => {
  fetchShelf = fetch;
};

export const fetchLateShelf = async (): Promise<TransferShelf | undefined> => fetchShelf?.();
