import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";

/** One entry in an address's history, on any chain. */
export type OtherAssetsHistoryRow = {
  /** Unique among the rows of a network. */
  uniqueId: string;
  txId: string;
  /** A decimal or "0x" string. Empty while pending or if unknown. */
  blockNum: string;
  /** An ISO string. For a pending Bitcoin or Zcash transfer, the time when it was first seen. */
  blockTimestamp?: string;
  /** An address, "coinbase", or "shielded". Empty if the sender is unknown. */
  from: string;
  /** Null for a Bitcoin payment to a script without an address. */
  to: string | null;
  /** In base units, as a decimal or "0x" string. */
  value: string;
  /** From the point of view of the address that the history belongs to. */
  transferType: "send" | "receive";
  /** Absent for tokens that aren't configured. */
  asset?: OtherAssetsAssetId;
  network: OtherAssetsNetwork;
  decimal: number;
  contractAddress?: string;
  symbol?: string;
  /**
   * "SUCCESS", "PENDING", "FAILED", or the result of a Tron contract. Absent on EVM chains. Rows that the wallet adds
   * before the chain lists them have other values.
   */
  status?: string;
};
