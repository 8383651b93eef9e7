// Load this module on first use, since the library behind it is large.
import { TransactionReceiptNotFoundError, type Hex } from "viem";
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { createVexaClient } from "./vexaClient";

type ReceiptParams = { hash: string; networkMode: NetworkMode };

export type VexaReceipt = {
  status: "success" | "reverted";
  /** In wei. */
  fee: bigint;
};

const POLL_INTERVAL_MS = 3000;

/** Undefined if there's no receipt yet, or if the request failed. */
async function findReceipt({ hash, networkMode }: ReceiptParams): Promise<VexaReceipt | undefined> {
  try {
    const receipt = await createVexaClient(networkMode).getTransactionReceipt({
      hash: hash as Hex,
    });
    return { status: receipt.status, fee: receipt.effectiveGasPrice * receipt.gasUsed };
  } catch (error) {
    if (!(error instanceof TransactionReceiptNotFoundError)) {
      console.warn("Failed to fetch a Vexa receipt", messageOf(error));
    }
    return undefined;
  }
}

/**
 * Waits for the receipt of exactly this transaction, for as long as it takes or until `signal` aborts. The library's
 * own function would also accept a transaction that replaced this one, and report that one's success.
 */
export async function waitForVexaReceipt(
  params: ReceiptParams,
  signal?: AbortSignal,
): Promise<VexaReceipt> {
  for (;;) {
    const receipt = await findReceipt(params);
    if (receipt && !signal?.aborted) return receipt;
    await wait(POLL_INTERVAL_MS, signal);
  }
}
