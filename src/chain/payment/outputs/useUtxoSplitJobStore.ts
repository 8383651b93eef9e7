// The current split, or the last one. It continues after a restart. Before using it, check with `isUtxoSplitJobFor`
// that it belongs to the current account.
import { createPersistedStore } from "@/base/storage/persistedStore";

export type SplitAsset = "kelv" | "nvt";

type SplitParams = {
  asset: SplitAsset;
  /** The token's identifier, or `KELV_SPLIT_IDENTIFIER`. */
  identifier: string;
  symbol: string;
  unitScale: number;
  networkMode: string;
  /** The short address of the account whose outputs are being split. */
  accountAddress: string;
  piecesPerRound: number;
  startCount: number;
  targetCount: number;
  /** The minimum value of each new output, in sub-units of the asset. */
  minChangeValueSubUnit: string;
  /** The network fee of one transaction, in KELV sub-units. */
  feeSubUnit: string;
};

export type UtxoSplitJob = SplitParams & {
  txids: string[];
  /** How many stages have sent a transaction. */
  stages: number;
  /** How many outputs there were at the last check. */
  currentCount: number;
  status: "running" | "complete" | "partial" | "failed" | "stopped";
  /**
   * Why the split ended early. "gas": there was no KELV for the fee. "rejected": the node refused. "fees": it took
   * twice as many transactions as planned.
   */
  failure?: "gas" | "rejected" | "fees";
  /** What a running split is doing right now. */
  phase: "sending" | "confirming";
  startedAt: number;
  // About the last stage that sent a transaction.
  lastStageEndedAt?: number;
  lastStageStartCount?: number;
  lastStageRounds?: number;
};

type SplitJobState = {
  job: UtxoSplitJob | undefined;
  /** Replaces any other job. */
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

/** A token must not be merged while it's being split. */
export const isBeingSplit = (
  job: UtxoSplitJob | undefined,
  { networkMode, accountAddress, identifier }: TokenOfAccount,
): boolean =>
  isUtxoSplitJobFor(job, networkMode, accountAddress) &&
  job.status === "running" &&
  job.identifier === identifier;
