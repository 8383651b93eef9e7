import {
  entryOf,
  validEntries,
  withEntryMoved,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { KeptTransfer } from "../kept/keptTransfer";

export const LOCAL_TX_MAX_PER_ACCOUNT = 50;
export const LOCAL_TX_RETENTION_MS = 604_800_000;

/** What the status screen needs to track a transfer sent from this device. */
export type OtherAssetsTransactionResultParams = {
  txHash: string;
  networkMode: string;
  network: OtherAssetsNetwork;
  assetSymbol: string;
  /** In coins or tokens. */
  amount: string;
  fromAddress: string;
  toAddress: string;
  /** Amount and symbol, shown until the chain reports the actual fee. */
  estimatedFee: string;
  nativeSymbol: string;
  /** When it was sent, in ms. */
  timestamp: number;
  /** The fee was paid in the token, through a relay. */
  gaslessFee: boolean;
  /** When the signed Tron transaction expires, in ms. */
  tronExpiration?: number;
  solanaLastValidBlockHeight?: number;
  /** Bitcoin and Zcash: the outputs that it spends, and the earlier attempts, one of which may go through instead. */
  outpoints?: KeptTransfer["outpoints"];
  earlier?: KeptTransfer["earlier"];
  openedFromHistory?: boolean;
  /** The transfer pays an order. Don't offer to save the recipient's address, since it accepts no other payments. */
  isOrder?: boolean;
};

export type OtherAssetsLocalTx = OtherAssetsTransactionResultParams & {
  assetId: OtherAssetsAssetId;
  contractAddress?: string;
  decimals: number;
  /** In base units, as a decimal string. */
  value: string;
  status: "pending" | "confirmed" | "reverted" | "expired";
};

type Records = ByName<readonly OtherAssetsLocalTx[]>;

type LocalTxState = {
  /** Transfers that the chain's history doesn't list yet, by account name, newest first. */
  records: Records;
  addLocalTx: (name: string, record: Omit<OtherAssetsLocalTx, "status">) => void;
  setLocalTxStatus: (name: string, txHash: string, status: OtherAssetsLocalTx["status"]) => void;
  removeLocalTxs: (name: string, txHashes: readonly string[]) => void;
  renameAccount: (name: string, newName: string) => void;
  removeAccount: (name: string) => void;
};

const NONE: readonly OtherAssetsLocalTx[] = [];

/** Some services write the same hash in a different case. */
const isSameHash = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

export const useOtherAssetsLocalTxStore = createPersistedStore<
  LocalTxState,
  Pick<LocalTxState, "records">
>(
  {
    name: "other-assets-local-tx-store",
    saved: ({ records }) => ({ records }),
    restore: ({ records }) => ({ records: validEntries(records) }),
  },
  (set) => {
    const change = (next: (records: Records) => Records) =>
      set((state) => {
        const records = next(state.records);
        return records === state.records ? state : { records };
      });
    return {
      records: {},
      addLocalTx: (name, record) =>
        change((records) => {
          const oldest = Date.now() - LOCAL_TX_RETENTION_MS;
          const others = (entryOf(records, name) ?? NONE).filter(
            ({ txHash, timestamp }) => !isSameHash(txHash, record.txHash) && timestamp >= oldest,
          );
          const added = { ...record, status: "pending" as const };
          return { ...records, [name]: [added, ...others].slice(0, LOCAL_TX_MAX_PER_ACCOUNT) };
        }),
      setLocalTxStatus: (name, txHash, status) =>
        change((records) => {
          const own = entryOf(records, name) ?? NONE;
          const needsUpdate = (tx: OtherAssetsLocalTx) =>
            isSameHash(tx.txHash, txHash) && tx.status !== status;
          if (!own.some(needsUpdate)) return records;
          return {
            ...records,
            [name]: own.map((tx) => (needsUpdate(tx) ? { ...tx, status } : tx)),
          };
        }),
      removeLocalTxs: (name, txHashes) =>
        change((records) => {
          const own = entryOf(records, name) ?? NONE;
          const rest = own.filter((tx) => !txHashes.some((hash) => isSameHash(hash, tx.txHash)));
          return rest.length === own.length ? records : { ...records, [name]: rest };
        }),
      renameAccount: (name, newName) => change((all) => withEntryMoved(all, name, newName)),
      removeAccount: (name) => change((all) => withoutEntry(all, name)),
    };
  },
);

export const useOtherAssetsLocalTxs = (name: string | null | undefined) =>
  useOtherAssetsLocalTxStore((state) => entryOf(state.records, name) ?? NONE);
