import { create } from "zustand";

type TransferFlight = {
  /** Payments of the user under way, in tokens or in KELV. */
  inFlight: number;
  begin: () => void;
  end: () => void;
};

/** While the user pays, nothing else may take the outputs: merging and splitting wait. */
export const useNvtTransferFlightStore = create<TransferFlight>()((set) => ({
  inFlight: 0,
  begin: () => set(({ inFlight }) => ({ inFlight: inFlight + 1 })),
  end: () => set(({ inFlight }) => ({ inFlight: Math.max(0, inFlight - 1) })),
}));

export const selectNvtTransferInFlight = ({ inFlight }: TransferFlight): boolean => inFlight > 0;

/** Every payment that the user starts runs inside of this. */
export async function payingFirst<T>(pay: () => Promise<T>): Promise<T> {
  const { begin, end } = useNvtTransferFlightStore.getState();
  begin();
  try {
    return await pay();
  } finally {
    end();
  }
}

/** Ends at once when no payment is under way. */
export const whenNobodyPays = (): Promise<void> =>
  new Promise((resolve) => {
    const { getState, subscribe } = useNvtTransferFlightStore;
    if (!selectNvtTransferInFlight(getState())) return resolve();
    const stop = subscribe((state) => {
      if (selectNvtTransferInFlight(state)) return;
      stop();
      resolve();
    });
  });
