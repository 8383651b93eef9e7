import { create } from "zustand";

type TransferFlight = {
  /** Transfers of user tokens under way. */
  inFlight: number;
  begin: () => void;
  end: () => void;
};

/** While the user pays with tokens, nothing else may take their outputs: merging and splitting wait. */
export const useNvtTransferFlightStore = create<TransferFlight>()((set) => ({
  inFlight: 0,
  begin: () => set(({ inFlight }) => ({ inFlight: inFlight + 1 })),
  end: () => set(({ inFlight }) => ({ inFlight: Math.max(0, inFlight - 1) })),
}));

export const selectNvtTransferInFlight = ({ inFlight }: TransferFlight): boolean => inFlight > 0;
