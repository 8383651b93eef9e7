// Formats for what the wallet reads from the six other chains. Amounts are in base units.
import type { NetworkMode } from "@/base/config/networkModes";

export type OtherAssetsBalanceRead = {
  address: string;
  balance: bigint;
  /** Absent for ETH, BNB, and TRX, since callers know them. */
  decimals?: number;
};

type ReadBalance = (networkMode: NetworkMode, address: string) => Promise<OtherAssetsBalanceRead>;

export type ChainBalances = {
  readCoin: ReadBalance;
  /** Only on chains where the wallet supports tokens. */
  readToken?: (
    ...of: [...Parameters<ReadBalance>, contractAddress: string]
  ) => ReturnType<ReadBalance>;
};

export type EvmTxReceipt = {
  status: "success" | "reverted";
  gasUsed: bigint;
  /** In wei per gas. */
  effectiveGasPrice: bigint;
};

/** Until the transaction is mined, the status is "unconfirm", the fee 0, and the block -1. */
export type TronTxReceipt = {
  /** The contract's result as the node returns it, such as "SUCCESS" or "REVERT", or "unconfirm". */
  status: string;
  fee: number;
  blockNumber: number;
};

export type SolanaTxReceipt = {
  status: "SUCCESS" | "FAILED" | "unconfirm";
  fee: number;
  /** The slot. */
  blockNumber: number;
};

/** For Bitcoin and Zcash. Until the transaction is mined, the block is 0, and there are no confirmations. */
export type UtxoTxReceipt = {
  status: "success" | "unconfirm";
  fee: bigint;
  blockNumber: number;
  confirmations: number;
};

/** What the chain currently reports about a transaction that it knows. */
export type OtherAssetsTxReceipt = EvmTxReceipt | TronTxReceipt | SolanaTxReceipt | UtxoTxReceipt;

/** What became of a transfer that the wallet sent. */
export type OtherAssetsTxOutcome = {
  /**
   * "reverted" can also mean that another transaction replaced it, unless that was a copy with new fees. "expired"
   * means that no block can include it anymore, and "unknown" that there's no proof of any outcome.
   */
  status: "confirmed" | "reverted" | "pending" | "expired" | "unknown";
  /** The transaction that the outcome is about. If an EVM transfer was replaced, that's the replacement. */
  txHash: string;
  /** What a confirmed transfer cost. Absent on EVM chains, where it's `gasUsed` x `effectiveGasPrice`. */
  fee?: number;
  gasUsed?: bigint;
  effectiveGasPrice?: bigint;
  /** Why a transfer was reverted, as reported by Tron. */
  reason?: string;
  /** The status is "unknown" because the chain couldn't be reached. */
  rpcUnavailable?: true;
};
