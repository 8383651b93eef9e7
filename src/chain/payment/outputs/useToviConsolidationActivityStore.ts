import { create } from "zustand";

type SentStage = {
  networkMode: string;
  /** The account's short address. */
  accountAddress: string;
  identifier: string;
  /** In ms. */
  sentAt: number;
};

type FrozenSpendWait = {
  /** In ms. */
  deadline: number;
  /** How many merges were still to come when the wait started. */
  stages: number;
};

type ConsolidationActivity = {
  /** The last merge that sent anything. */
  lastStage: SentStage | undefined;
  recordStage: (stage: SentStage) => void;
  /** Keyed by `spendWaitKey`, so that every notice about the same token counts down to the same time. */
  spendWaits: Partial<Record<string, FrozenSpendWait>>;
  startSpendWait: (key: string, wait: FrozenSpendWait) => void;
  clearSpendWait: (key: string) => void;
};

export const spendWaitKey = (networkMode: string, accountAddress: string, identifier: string) =>
  [networkMode, accountAddress, identifier].join("|");

/** The latest merge, and how long balances can't be spent in full. Not saved across restarts. */
export const useToviConsolidationActivityStore = create<ConsolidationActivity>()((set) => ({
  lastStage: undefined,
  recordStage: (lastStage) => set({ lastStage }),
  spendWaits: {},
  startSpendWait: (key, wait) =>
    set(({ spendWaits }) => ({ spendWaits: { ...spendWaits, [key]: wait } })),
  clearSpendWait: (key) =>
    set((state) => {
      if (!state.spendWaits[key]) return state;
      const { [key]: _, ...spendWaits } = state.spendWaits;
      return { spendWaits };
    }),
}));
