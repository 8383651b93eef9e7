// One face for the histories of the six chains: shared code never asks which chain it speaks to.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import type { OtherAssetsTxOutcome } from "../chains/records";
import type { OtherAssetsTransactionResultParams } from "../store/useOtherAssetsLocalTxStore";

/** A history that is read page by page into the cache. */
export type HistoryTarget = {
  accountName: string;
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  address: string;
  /** Where the rows stand. All assets of an EVM chain share one place. */
  txKey: string;
  /** Under which it is kept how far they have been read. */
  cursorKey: string;
  /** "network": whatever the address did there; an EVM chain can tell all of it at once. */
  scope: "network" | "coin" | "token";
  /** Of a token. */
  contractAddress?: string;
  /** False once the answer would come too late: for another account, network or configuration. */
  isCurrent: () => boolean;
};

/** What a fresh look at a transaction adds to its row. */
export type ReceiptSummary = {
  /** In the chain's own words. */
  status: string;
  /** In base units of the network's own coin. */
  fee: bigint;
  blockHeight?: number;
  confirmations?: number;
};

export type SentTransfer = Pick<
  OtherAssetsTransactionResultParams,
  | "txHash"
  | "networkMode"
  | "network"
  | "timestamp"
  | "tronExpiration"
  | "solanaLastValidBlockHeight"
  | "outpoints"
  | "earlier"
>;

/** What an address has sent, or received, of one asset. */
type TransferQuery = {
  networkMode: NetworkMode;
  address: string;
  transferType: OtherAssetsHistoryRow["transferType"];
  /** Of a token; the network's coin has none. */
  contractAddress?: string;
};

export type HistoryAdapter = {
  /** Reads what is new, from the newest transfer down to those that are known. */
  loadNewest(target: HistoryTarget): Promise<void>;
  /** Reads one page further back. */
  loadOlder(target: HistoryTarget): Promise<void>;
  /** The newest ones as the chain tells them at this moment, kept in no cache. Only chains on which orders are paid. */
  readTransfers?(query: TransferQuery): Promise<OtherAssetsHistoryRow[]>;
  readReceipt(networkMode: NetworkMode, txId: string): Promise<ReceiptSummary>;
  /** `last` is what the previous look has given. */
  readOutcome(transfer: SentTransfer, last?: OtherAssetsTxOutcome): Promise<OtherAssetsTxOutcome>;
  /** How long to wait before the next look at such an outcome, in ms; those that are missing stay as they are. */
  recheckDelays: Partial<Record<OtherAssetsTxOutcome["status"], number>>;
};
