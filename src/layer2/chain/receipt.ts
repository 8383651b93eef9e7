// Load this module only where a receipt is awaited: the library behind it is large.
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

/** Nothing while there is none, and while nobody can say. */
async function findReceipt({ hash, networkMode }: ReceiptParams): Promise<VexaReceipt | undefined> {
  try {
    const receipt = await createVexaClient(networkMode).getTransactionReceipt({
      hash: hash as Hex,
    });
    return { status: receipt.status, fee: receipt.effectiveGasPrice * receipt.gasUsed };
  } catch (error) {
    if (!(error instanceof TransactionReceiptNotFoundError)) {
      console.warn("Failed to ask for a Vexa receipt", messageOf(error));
    }
    return undefined;
  }
}

/**
 * Ends with the receipt of just this transaction, however long that takes; `signal` ends it before. (The library's
 * own wait would follow whatever replaced the transaction, and tell of that one's success.)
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
