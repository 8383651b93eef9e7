// The one split that the app carries on with, also after it was closed. Whoever reads it asks first whether it belongs
// to the account in use.
import { createPersistedStore } from "@/base/storage/persistedStore";

export type SplitAsset = "kelv" | "nvt";

type SplitParams = {
  asset: SplitAsset;
  /** The token's identifier, or `KELV_SPLIT_IDENTIFIER`. */
  identifier: string;
  symbol: string;
  unitScale: number;
  networkMode: string;
  /** The short address of the account that is split. */
  accountAddress: string;
  piecesPerRound: number;
  startCount: number;
  targetCount: number;
  /** What each output is to be worth, in sub-units of the asset. */
  minChangeValueSubUnit: string;
  /** The network fee of one transaction, in KELV sub-units. */
  feeSubUnit: string;
};

export type UtxoSplitJob = SplitParams & {
  txids: string[];
  /** Those that have sent anything. */
  stages: number;
  /** How many outputs there were at the last look. */
  currentCount: number;
  status: "running" | "complete" | "partial" | "failed" | "stopped";
  /** Why it is "failed", or "partial" where that isn't for lack of large outputs. */
  failure?: "gas" | "rejected" | "fees";
  /** What a running one does now. */
  phase: "sending" | "confirming";
  startedAt: number;
  // Of the last stage that sent anything.
  lastStageEndedAt?: number;
  lastStageStartCount?: number;
  lastStageRounds?: number;
};

type SplitJobState = {
  job: UtxoSplitJob | undefined;
  /** Takes the place of any other job. */
  start: (params: SplitParams) => void;
  update: (change: Partial<UtxoSplitJob>) => void;
  finish: (status: UtxoSplitJob["status"], failure?: UtxoSplitJob["failure"]) => void;
  clear: () => void;
};

export const useUtxoSplitJobStore = createPersistedStore<SplitJobState, Pick<SplitJobState, "job">>(
  {
    name: "utxo-split-job-storage",
    saved: ({ job }) => ({ job }),
    restore: ({ job }) => ({ job: Array.isArray(job?.txids) ? job : undefined }),
  },
  (set) => {
    const update = (change: Partial<UtxoSplitJob>) =>
      set(({ job }) => ({ job: job && { ...job, ...change } }));
    return {
      job: undefined,
      start: (params) =>
        set({
          job: {
            ...params,
            txids: [],
            stages: 0,
            currentCount: params.startCount,
            status: "running",
            phase: "sending",
            startedAt: Date.now(),
          },
        }),
      update,
      finish: (status, failure) => update({ status, failure }),
      clear: () => set({ job: undefined }),
    };
  },
);

export const isUtxoSplitJobFor = (
  job: UtxoSplitJob | undefined,
  networkMode: string,
  accountAddress: string | undefined,
): job is UtxoSplitJob => job?.networkMode === networkMode && job.accountAddress === accountAddress;

type TokenOfAccount = {
  networkMode: string;
  accountAddress: string | undefined;
  identifier: string;
};

/** While it is split, a token must not be merged. */
export const isBeingSplit = (
  job: UtxoSplitJob | undefined,
  { networkMode, accountAddress, identifier }: TokenOfAccount,
): boolean =>
  isUtxoSplitJobFor(job, networkMode, accountAddress) &&
  job.status === "running" &&
  job.identifier === identifier;
