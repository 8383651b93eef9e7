// Keeps an EVM transfer from replacing the one before it. Several nodes may share one URL. One that doesn't know the
// sender's last transfer yet reports its nonce as free. With a higher fee, the next transfer would take that one's
// place, and its recipient would never be paid.
import type { Address, PublicClient } from "viem";
import { retry } from "@/base/async/retry";
import { loadJustSpent, rememberSpent } from "../chains/justSpent";
import {
  idsOf,
  type KeptTransfer,
  PreviousTransferPendingError,
  type TransferSender,
  unsettledSenderKey,
} from "./keptTransfer";

/** The delays between attempts while the node doesn't know the sender's last transfer. */
const NODE_LAG_DELAYS_MS = [1000, 2000, 3000, 4000];
const MAX_WAIT_MS = 10_000;

const nonceKeyOf = (sender: TransferSender, nonce: number) =>
  `${unsettledSenderKey(sender)}|${nonce}`;

/**
 * Call this once the chain has a transfer. Like an output, its nonce can only be used once. With its `id`, the transfer
 * itself can still be sent again.
 */
export const rememberNonce = (sender: TransferSender, nonce: number, id?: string): Promise<void> =>
  rememberSpent([nonceKeyOf(sender, nonce), ...(id === undefined ? [] : [id])]);

/**
 * The nonce for the sender's next transfer. Rejects with a `PreviousTransferPendingError` if the node still doesn't know
 * the last one after ten seconds.
 */
export function readNextNonce(
  sender: TransferSender,
  client: Pick<PublicClient, "getTransactionCount">,
): Promise<number> {
  const address = sender.address as Address;
  const startedAt = Date.now();
  const read = async () => {
    const [nonce, isJustSpent] = await Promise.all([
      client.getTransactionCount({ address, blockTag: "pending" }),
      loadJustSpent(),
    ]);
    if (isJustSpent(nonceKeyOf(sender, nonce))) throw new PreviousTransferPendingError();
    return nonce;
  };
  return retry(read, {
    delays: NODE_LAG_DELAYS_MS,
    when: (error) =>
      error instanceof PreviousTransferPendingError && Date.now() - startedAt < MAX_WAIT_MS,
  });
}

/** Whether another transfer has just used this one's nonce. Sending this one could replace it. */
export async function isNonceTaken(transfer: KeptTransfer): Promise<boolean> {
  const { sender, nonce } = transfer;
  if (nonce === undefined) return false;
  const isJustSpent = await loadJustSpent().catch(() => undefined);
  if (!isJustSpent) return true;
  return isJustSpent(nonceKeyOf(sender, nonce)) && !idsOf(transfer).some(isJustSpent);
}
