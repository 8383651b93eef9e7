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
  /** What the recipient gets, in the token's units. */
  amount: string;
  fromAddress: string;
  /** The recipient, or where a swap order takes its deposit. */
  toAddress: string;
  /** Amount and symbol. */
  estimatedFee: string;
  /** When it was written, in ms. */
  createdAt: number;
  /** Empty until the relay has taken it. */
  transferId: string;
  swapId?: string;
  buyOrderId?: string;
  relayTxHash?: string;
  /** Reopen the summary that has started it. */
  resumeParams?: OtherAssetsSendSummaryParams;
};

/** By network. */
type Jobs = ByName<TransferGaslessJob>;
type JobsByAccount = ByName<Jobs>;

type JobState = {
  /** By account name: one job a network, and no account without a job. */
  activeByAccount: JobsByAccount;
  /** Replaces the whole record. Changes nothing where `canReplaceTransferGaslessJob` says no. */
  setActive: (account: string, job: TransferGaslessJob) => void;
  clearActive: (account: string, network: OtherAssetsNetwork) => void;
  removeAccount: (gone: AccountEvent) => void;
  renameAccount: (renamed: AccountEvent & { newName: string }) => void;
};

/** What the relay has taken gives way to nothing but its own news. */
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

/** What the relay has not taken is gone after a restart; its signed request stays in the secure store. */
export const persistableTransferGaslessJobs = (activeByAccount: JobsByAccount): JobsByAccount =>
  filterJobs(activeByAccount, (job) => Boolean(job.transferId));

/** Version 0 kept one job an account. */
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

/** Signed requests go by the sender's address and stay. */
export const transferGaslessListener: AccountListener = {
  warning: "The transfers at the relay could not follow their account:",
  onDelete: (gone) => useTransferGaslessFlowStore.getState().removeAccount(gone),
  stores: [useTransferGaslessFlowStore.persist],
  onRename: (renamed) => useTransferGaslessFlowStore.getState().renameAccount(renamed),
};
