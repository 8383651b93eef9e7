import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";

/** One line of an address's history, whatever the chain. */
export type OtherAssetsHistoryRow = {
  /** Tells the rows of a network apart. */
  uniqueId: string;
  txId: string;
  /** Decimal or "0x" text; empty while pending or when not known. */
  blockNum: string;
  /** ISO text; of a pending Bitcoin or Zcash transfer the time when it was first seen. */
  blockTimestamp?: string;
  /** An address, or "coinbase" or "shielded". */
  from: string;
  /** Null for a Bitcoin payment without any addressed output. */
  to: string | null;
  /** In base units, as decimal or "0x" text. */
  value: string;
  /** As the address sees it whose history this is. */
  transferType: "send" | "receive";
  /** Absent for a token that is none of the configured ones. */
  asset?: OtherAssetsAssetId;
  network: OtherAssetsNetwork;
  decimal: number;
  contractAddress?: string;
  symbol?: string;
  /** "SUCCESS", "PENDING", "FAILED" or a Tron contract's result; absent on EVM chains. */
  status?: string;
};
