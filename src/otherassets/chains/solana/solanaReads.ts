// What the wallet asks a Solana node, and the one thing it tells it. Amounts are lamports.
import type { NetworkMode } from "@/app/base/config/networkModes";
import {
  SOLANA_DECIMALS,
  SOLANA_RENT_EXEMPT_FALLBACK_LAMPORTS,
} from "../../addresses/solanaAddress";
import { readReceiptWithFallback } from "../receipts";
import type { OtherAssetsBalanceRead, SolanaTxReceipt } from "../records";
import { fieldsOf, isCount } from "../unspentOutputs";
import { solanaRpc, type SolanaRpcOptions } from "./solanaRpc";

export const CONFIRMED = { commitment: "confirmed" } as const;

export async function getSolanaNativeBalance(
  networkMode: NetworkMode,
  address: string,
): Promise<OtherAssetsBalanceRead> {
  const answer = await solanaRpc(networkMode, "getBalance", [address, CONFIRMED]);
  const { value } = fieldsOf(answer);
  if (!isCount(value)) throw new Error("Invalid Solana balance response");
  return { address, balance: BigInt(value), decimals: SOLANA_DECIMALS };
}

/** A transfer signed with it can be paid until the given height, and never after. */
export async function getSolanaLatestBlockhash(
  networkMode: NetworkMode,
): Promise<{ blockhash: string; lastValidBlockHeight: number }> {
  const answer = await solanaRpc(networkMode, "getLatestBlockhash", [CONFIRMED]);
  const { blockhash, lastValidBlockHeight } = fieldsOf(fieldsOf(answer).value);
  if (typeof blockhash !== "string" || !isCount(lastValidBlockHeight)) {
    throw new Error("Invalid Solana blockhash response");
  }
  return { blockhash, lastValidBlockHeight };
}

/** An account must hold this much or nothing. Never fails. */
export async function getSolanaRentExemptMinimum(networkMode: NetworkMode): Promise<bigint> {
  try {
    const params = [0, CONFIRMED];
    const least = await solanaRpc(networkMode, "getMinimumBalanceForRentExemption", params);
    if (isCount(least) && least > 0) return BigInt(least);
  } catch (error) {
    console.warn("Solana rent-exempt minimum unavailable, using the fallback:", error);
  }
  return SOLANA_RENT_EXEMPT_FALLBACK_LAMPORTS;
}

/** Gives the signature that the node names. */
export async function sendSolanaTransaction(
  networkMode: NetworkMode,
  serialized: string,
): Promise<string> {
  const options = { encoding: "base64", preflightCommitment: "confirmed" };
  const signature = await solanaRpc(networkMode, "sendTransaction", [serialized, options]);
  // A stranger's answer, such as that of a hotel's sign-in page, must not pass for a sent transfer.
  if (typeof signature !== "string") throw new Error("Invalid Solana send response");
  return signature;
}

/** Null when the chain doesn't know the transaction. */
export async function getSolanaSignatureStatus(
  networkMode: NetworkMode,
  signature: string,
): Promise<unknown> {
  const options = { searchTransactionHistory: true };
  const answer = await solanaRpc(networkMode, "getSignatureStatuses", [[signature], options]);
  const { value } = fieldsOf(answer);
  if (!Array.isArray(value)) throw new Error("Invalid Solana signature status response");
  return (value[0] as unknown) ?? null;
}

export async function getSolanaFinalizedBlockHeight(networkMode: NetworkMode): Promise<number> {
  const height = await solanaRpc(networkMode, "getBlockHeight", [{ commitment: "finalized" }]);
  if (!isCount(height)) throw new Error("Invalid Solana block height response");
  return height;
}

export async function getSolanaTransactionReceipt(
  networkMode: NetworkMode,
  { hash }: { hash: string },
  options?: SolanaRpcOptions,
): Promise<SolanaTxReceipt> {
  const form = { encoding: "json", maxSupportedTransactionVersion: 0, ...CONFIRMED };
  const transaction = await solanaRpc(networkMode, "getTransaction", [hash, form], options);
  if (!transaction) return { status: "unconfirm", fee: 0, blockNumber: -1 };
  const { slot, meta } = fieldsOf(transaction);
  const { err, fee } = fieldsOf(meta);
  return {
    status: err == null ? "SUCCESS" : "FAILED",
    fee: isCount(fee) ? fee : 0,
    blockNumber: Number(slot),
  };
}

export const getSolanaTransactionReceiptWithFallback = (
  networkMode: NetworkMode,
  transaction: { hash: string },
): Promise<SolanaTxReceipt> =>
  readReceiptWithFallback({
    primary: () => getSolanaTransactionReceipt(networkMode, transaction),
    fallback: () => getSolanaTransactionReceipt(networkMode, transaction, { endpoint: "history" }),
    warning: "Solana receipt unavailable on the primary node, falling back to the history RPC:",
  });
