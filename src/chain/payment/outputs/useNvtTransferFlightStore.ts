import { create } from "zustand";
import { withinTime } from "@/base/async/timeLimit";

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

/** Whose outputs a transaction takes, and of what. */
export type OutputScope = {
  /** The account's short address. */
  owner: string | undefined;
  /** Besides KELV, or in its place where a sponsor pays the fee. */
  token?: string;
};

/** The transactions of accounts to themselves, each until it has ended. Those without a token take KELV. */
const toSelf = new Map<Promise<unknown>, OutputScope>();

/** Every transaction that merges or splits runs inside of this: payments must know which outputs it takes. */
export async function withOutputsReserved<T>(
  purse: OutputScope,
  run: () => Promise<T>,
): Promise<T> {
  const end = run();
  toSelf.set(end, purse);
  try {
    return await end;
  } finally {
    toSelf.delete(end);
  }
}

/** A payment doesn't wait for a node that hangs. */
const LONGEST_WAIT_MS = 10_000;

/** A payment made of outputs that a merge is about to spend would be refused. */
async function whenOutputsAreFree({ owner, token }: OutputScope): Promise<void> {
  const inTheWay = [...toSelf].filter(
    ([, taken]) => taken.owner === owner && (taken.token === undefined || taken.token === token),
  );
  const ends = Promise.allSettled(inTheWay.map(([end]) => end));
  await withinTime(LONGEST_WAIT_MS, ends, "still under way").catch(() => undefined);
}

/** Every payment that the user starts runs inside of this. */
export async function withPaymentPriority<T>(
  purse: OutputScope,
  pay: () => Promise<T>,
): Promise<T> {
  const { begin, end } = useNvtTransferFlightStore.getState();
  begin();
  try {
    await whenOutputsAreFree(purse);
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
