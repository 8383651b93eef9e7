import {
  entryOf,
  mapEntries,
  validEntries,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { createPersistedStore } from "@/base/storage/persistedStore";
import {
  belongsTo,
  type AccountListener,
  type AccountEvent,
} from "@/user/accounts/accountListeners";
import type { OtherAssetsSendSummaryParams } from "../../send/sendSummaryParams";

/** A transfer that the transfer relay carries out. */
export type TransferGaslessJob = {
  networkMode: string;
  network: OtherAssetsNetwork;
  assetSymbol: string;
  /** What the recipient gets, in tokens rather than base units. */
  amount: string;
  fromAddress: string;
  /** The recipient, or the deposit address of a swap order. */
  toAddress: string;
  /** Amount and symbol. */
  estimatedFee: string;
  /** When this record was written, in ms. */
  createdAt: number;
  /** Empty until the relay has accepted the transfer. */
  transferId: string;
  swapId?: string;
  buyOrderId?: string;
  relayTxHash?: string;
  /** Parameters for reopening the summary that started the transfer. */
  resumeParams?: OtherAssetsSendSummaryParams;
};

/** By network. */
type Jobs = ByName<TransferGaslessJob>;
type JobsByAccount = ByName<Jobs>;

type JobState = {
  /** By account name, one job per network. Accounts without jobs have no entry. */
  activeByAccount: JobsByAccount;
  /** Replaces the whole record, but only if `canReplaceTransferGaslessJob` allows it. */
  setActive: (account: string, job: TransferGaslessJob) => void;
  clearActive: (account: string, network: OtherAssetsNetwork) => void;
  removeAccount: (gone: AccountEvent) => void;
  renameAccount: (renamed: AccountEvent & { newName: string }) => void;
};

/**
 * Until the relay has accepted a job's transfer, only a job with an accepted transfer can replace it. After that, only
 * an update of the same transfer can.
 */
export function canReplaceTransferGaslessJob(
  current: TransferGaslessJob | undefined,
  next: TransferGaslessJob,
): boolean {
  if (!current) return true;
  return current.transferId ? next.transferId === current.transferId : Boolean(next.transferId);
}

const filterJobs = (
  activeByAccount: JobsByAccount,
  keeps: (job: TransferGaslessJob) => boolean,
): JobsByAccount =>
  Object.fromEntries(
    Object.entries(activeByAccount)
      .map(([account, jobs]) => [
        account,
        Object.fromEntries(Object.entries(jobs).filter(([, job]) => keeps(job))),
      ])
      .filter(([, jobs]) => Object.keys(jobs!).length > 0),
  );

/**
 * Jobs whose transfer the relay hasn't accepted yet don't survive a restart, but their signed requests stay in the
 * secure store.
 */
export const persistableTransferGaslessJobs = (activeByAccount: JobsByAccount): JobsByAccount =>
  filterJobs(activeByAccount, (job) => Boolean(job.transferId));

/** Version 0 had one job per account. */
function migrate(saved: unknown, version: number): unknown {
  if (version > 0) return saved;
  const { activeByAccount } = Object(saved) as { activeByAccount?: unknown };
  const jobs = validEntries<{ network?: string }>(activeByAccount);
  return { activeByAccount: mapEntries(jobs, (job) => ({ [String(job.network)]: job })) };
}

export const useTransferGaslessFlowStore = createPersistedStore<
  JobState,
  Pick<JobState, "activeByAccount">
>(
  {
    name: "transfer-gasless-flow",
    version: 2,
    migrate,
    saved: ({ activeByAccount }) => ({
      activeByAccount: persistableTransferGaslessJobs(activeByAccount),
    }),
    restore: (saved) => ({
      activeByAccount: persistableTransferGaslessJobs(
        mapEntries(validEntries(saved.activeByAccount), validEntries<TransferGaslessJob>),
      ),
    }),
  },
  (set) => {
    const split = (activeByAccount: JobsByAccount, followed: AccountEvent) => {
      const { name } = followed.account;
      const only = { [name]: entryOf(activeByAccount, name) ?? {} };
      const own = filterJobs(only, (job) => belongsTo(followed, job));
      const foreign = filterJobs(only, (job) => !belongsTo(followed, job));
      return {
        own: entryOf(own, name),
        rest: { ...withoutEntry(activeByAccount, name), ...foreign },
      };
    };
    return {
      activeByAccount: {},
      setActive: (account, job) =>
        set((state) => {
          const jobs = entryOf(state.activeByAccount, account) ?? {};
          if (!canReplaceTransferGaslessJob(entryOf(jobs, job.network), job)) return state;
          const changed = { ...jobs, [job.network]: job };
          return { activeByAccount: { ...state.activeByAccount, [account]: changed } };
        }),
      clearActive: (account, network) =>
        set((state) => {
          const jobs = entryOf(state.activeByAccount, account);
          if (!jobs || !entryOf(jobs, network)) return state;
          const rest = withoutEntry(jobs, network);
          const others = withoutEntry(state.activeByAccount, account);
          const isEmpty = Object.keys(rest).length === 0;
          return { activeByAccount: isEmpty ? others : { ...others, [account]: rest } };
        }),
      removeAccount: (gone) =>
        set((state) => {
          const { own, rest } = split(state.activeByAccount, gone);
          return own ? { activeByAccount: rest } : state;
        }),
      renameAccount: (renamed) =>
        set((state) => {
          const { own, rest } = split(state.activeByAccount, renamed);
          if (!own) return state;
          const jobs = { ...entryOf(rest, renamed.newName), ...own };
          return { activeByAccount: { ...rest, [renamed.newName]: jobs } };
        }),
    };
  },
);

export const selectActiveTransferGaslessJob = (
  state: Pick<JobState, "activeByAccount">,
  account: string | null | undefined,
  network: OtherAssetsNetwork,
): TransferGaslessJob | undefined =>
  entryOf(entryOf(state.activeByAccount, account) ?? {}, network);

/** Signed requests stay as they are, since they're stored under the sender's address. */
export const transferGaslessListener: AccountListener = {
  warning: "Failed to update the relay transfers of a renamed or deleted account:",
  onDelete: (gone) => useTransferGaslessFlowStore.getState().removeAccount(gone),
  stores: [useTransferGaslessFlowStore.persist],
  onRename: (renamed) => useTransferGaslessFlowStore.getState().renameAccount(renamed),
};
