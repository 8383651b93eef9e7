// What the six outside chains answer, brought to one form each. Amounts are in base units.
import type { NetworkMode } from "@/base/config/networkModes";

/** The balance of one asset of one address. */
export type OtherAssetsBalanceRead = {
  address: string;
  balance: bigint;
  /** Absent for ETH, BNB and TRX: the reader knows them. */
  decimals?: number;
};

type ReadBalance = (networkMode: NetworkMode, address: string) => Promise<OtherAssetsBalanceRead>;

export type ChainBalances = {
  readCoin: ReadBalance;
  /** On a chain with tokens. */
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

/** "unconfirm": not in a block yet, with fee 0 and block -1. */
export type TronTxReceipt = {
  /** The contract's result as the node gives it, such as "SUCCESS" or "REVERT", or "unconfirm". */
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

/** Of Bitcoin and Zcash. Not in a block yet: block 0 and no confirmations. */
export type UtxoTxReceipt = {
  status: "success" | "unconfirm";
  fee: bigint;
  blockNumber: number;
  confirmations: number;
};

/** What one look at a known transaction says. */
export type OtherAssetsTxReceipt = EvmTxReceipt | TronTxReceipt | SolanaTxReceipt | UtxoTxReceipt;

/** The verdict on a transfer that the wallet has sent. */
export type OtherAssetsTxOutcome = {
  /**
   * "reverted" also when another transaction took its place, "expired" when no block can take it any more,
   * "unknown" when nothing decides it.
   */
  status: "confirmed" | "reverted" | "pending" | "expired" | "unknown";
  /** Of the transaction that the verdict is about: of an EVM transfer, the one that replaced it. */
  txHash: string;
  /** Paid by a confirmed transfer, except on EVM chains: there it is `gasUsed` x `effectiveGasPrice`. */
  fee?: number;
  gasUsed?: bigint;
  effectiveGasPrice?: bigint;
  /** What Tron says of a reverted transfer. */
  reason?: string;
  /** The verdict is "unknown" since the chain could not be asked. */
  rpcUnavailable?: true;
};
