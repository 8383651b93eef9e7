// The common interface to the histories of the six chains, so that shared code works the same for all of them.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import type { OtherAssetsTxOutcome } from "../chains/records";
import type { OtherAssetsTransactionResultParams } from "../store/useOtherAssetsLocalTxStore";

/** A history that's loaded into the cache page by page. */
export type HistoryTarget = {
  accountName: string;
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  address: string;
  /** The key of the cached rows. All assets of an EVM chain share one. */
  txKey: string;
  /** The key under which the cursors are saved. */
  cursorKey: string;
  /** "network" covers the chain's coin and all tokens. Only EVM chains can list them together. */
  scope: "network" | "coin" | "token";
  /** Only for tokens. */
  contractAddress?: string;
  /**
   * False if a response would come too late, because the user has switched to another account or network, or because
   * the configuration has changed.
   */
  isCurrent: () => boolean;
};

/** What a transaction's receipt adds to its history row. */
export type ReceiptSummary = {
  /** In the chain's own wording. */
  status: string;
  /** In base units of the chain's native coin. */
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

/** Selects the transfers of one asset that an address sent or received. */
type TransferQuery = {
  networkMode: NetworkMode;
  address: string;
  transferType: OtherAssetsHistoryRow["transferType"];
  /** Undefined for the chain's native coin. */
  contractAddress?: string;
};

export type HistoryAdapter = {
  /** Loads new transfers, from the newest back to the known ones. */
  loadNewest(target: HistoryTarget): Promise<void>;
  /** Loads the next older transfers. */
  loadOlder(target: HistoryTarget): Promise<void>;
  /**
   * Loads the newest transfers directly from the chain, bypassing the cache, to see whether an order was already paid.
   * Not every chain supports this.
   */
  readTransfers?(query: TransferQuery): Promise<OtherAssetsHistoryRow[]>;
  readReceipt(networkMode: NetworkMode, txId: string): Promise<ReceiptSummary>;
  /** Whether nothing was transferred. Only set for chains whose rows don't say so. */
  hasFailed?(networkMode: NetworkMode, row: OtherAssetsHistoryRow): Promise<boolean>;
  /** `last` is the result of the previous check. */
  readOutcome(transfer: SentTransfer, last?: OtherAssetsTxOutcome): Promise<OtherAssetsTxOutcome>;
  /** How long to wait before checking the outcome again, in ms, by status. A status that isn't listed is final. */
  recheckDelays: Partial<Record<OtherAssetsTxOutcome["status"], number>>;
};
