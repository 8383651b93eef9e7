import { create } from "zustand";
import { withTimeout } from "@/base/async/withTimeout";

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
const selfTransfers = new Map<Promise<unknown>, OutputScope>();

/** Every transaction that merges or splits runs inside of this: payments must know which outputs it takes. */
export async function withOutputsReserved<T>(
  scope: OutputScope,
  run: () => Promise<T>,
): Promise<T> {
  const transaction = run();
  selfTransfers.set(transaction, scope);
  try {
    return await transaction;
  } finally {
    selfTransfers.delete(transaction);
  }
}

/** A payment doesn't wait for a node that hangs. */
const MAX_WAIT_MS = 10_000;

/** A payment made of outputs that a merge is about to spend would be refused. */
async function waitForFreeOutputs({ owner, token }: OutputScope): Promise<void> {
  const conflicting = [...selfTransfers].filter(
    ([, reserved]) =>
      reserved.owner === owner && (reserved.token === undefined || reserved.token === token),
  );
  const allEnded = Promise.allSettled(conflicting.map(([transaction]) => transaction));
  await withTimeout(MAX_WAIT_MS, allEnded, "still under way").catch(() => undefined);
}

/** Every payment that the user starts runs inside of this. */
export async function withPaymentPriority<T>(
  scope: OutputScope,
  pay: () => Promise<T>,
): Promise<T> {
  const { begin, end } = useNvtTransferFlightStore.getState();
  begin();
  try {
    await waitForFreeOutputs(scope);
    return await pay();
  } finally {
    end();
  }
}

/** Ends at once when no payment is under way. */
export const waitForPayments = (): Promise<void> =>
  new Promise((resolve) => {
    const { getState, subscribe } = useNvtTransferFlightStore;
    if (!selectNvtTransferInFlight(getState())) return resolve();
    const stop = subscribe((state) => {
      if (selectNvtTransferInFlight(state)) return;
      stop();
      resolve();
    });
  });
