import { create } from "zustand";
import { withinTime } from "@/app/base/async/timeLimit";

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

/**
 * The account's transactions to itself, each until it has ended, with the one token that it takes. Those without it
 * take KELV, at least for their fee.
 */
const toSelf = new Map<Promise<unknown>, string | undefined>();

/** Every transaction that merges or splits runs inside of this: payments must know which outputs it takes. */
export async function takingOutputs<T>(run: () => Promise<T>, token?: string): Promise<T> {
  const end = run();
  toSelf.set(end, token);
  try {
    return await end;
  } finally {
    toSelf.delete(end);
  }
}

/** A payment doesn't wait for a node that hangs. */
const LONGEST_WAIT_MS = 10_000;

/** A payment made of outputs that a merge is about to spend would be refused. */
async function whenOutputsAreFree(token: string | undefined): Promise<void> {
  const inTheWay = [...toSelf].filter(([, taken]) => taken === undefined || taken === token);
  const ends = Promise.allSettled(inTheWay.map(([end]) => end));
  await withinTime(LONGEST_WAIT_MS, ends, "still under way").catch(() => undefined);
}

/** Every payment that the user starts runs inside of this. `token`: what he pays with, if not KELV alone. */
export async function payingFirst<T>(pay: () => Promise<T>, token?: string): Promise<T> {
  const { begin, end } = useNvtTransferFlightStore.getState();
  begin();
  try {
    await whenOutputsAreFree(token);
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
