import { create } from "zustand";
import { withTimeout } from "@/base/async/withTimeout";

type TransferFlight = {
  /** How many payments by the user are in progress, in tokens or KELV. */
  inFlight: number;
  begin: () => void;
  end: () => void;
};

/** While the user is paying, merging and splitting have to wait, so that they don't spend the same outputs. */
export const useNvtTransferFlightStore = create<TransferFlight>()((set) => ({
  inFlight: 0,
  begin: () => set(({ inFlight }) => ({ inFlight: inFlight + 1 })),
  end: () => set(({ inFlight }) => ({ inFlight: Math.max(0, inFlight - 1) })),
}));

export const selectNvtTransferInFlight = ({ inFlight }: TransferFlight): boolean => inFlight > 0;

/** Which account's outputs a transaction spends, and of which asset. */
export type OutputScope = {
  /** The account's short address. */
  owner: string | undefined;
  /** The token that's spent, in addition to KELV, or instead of it if a sponsor pays the fee. */
  token?: string;
};

/** The transactions in progress that accounts send to themselves. Those without a token spend KELV. */
const selfTransfers = new Map<Promise<unknown>, OutputScope>();

/**
 * Every transaction that merges or splits must run inside this function, so that payments know which outputs it spends.
 */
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

/** Keeps a payment from waiting forever for a node that doesn't respond. */
const MAX_WAIT_MS = 10_000;

/** Waits for merges and splits that may spend the same outputs. Otherwise, the node would refuse the payment. */
async function waitForFreeOutputs({ owner, token }: OutputScope): Promise<void> {
  const conflicting = [...selfTransfers].filter(
    ([, reserved]) =>
      reserved.owner === owner && (reserved.token === undefined || reserved.token === token),
  );
  const allEnded = Promise.allSettled(conflicting.map(([transaction]) => transaction));
  await withTimeout(MAX_WAIT_MS, allEnded, "still in progress").catch(() => undefined);
}

/** Every payment that the user makes from a DAZ account must run inside this function. */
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

/** Resolves immediately if no payment is in progress. */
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
