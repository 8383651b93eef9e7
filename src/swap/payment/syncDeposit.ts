// While the relay has not seen a deposit, somebody has to find out whether it went out, and to tell the relay. Nothing
// is signed or broadcast here, and nothing of an order that has ended is ever broadcast again.
import { isSwapExpiredOrCanceled, isSwapOver, type SwapOrder } from "../relay/order";
import { signerOnChain } from "../relay/walletSigner";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { readKnownDeposit, transferRefOf, type DepositPlace } from "./knownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

/** Deposits of which the relay has heard since the app was started. */
const notified = new Set<string>();

/** Once the relay has taken the notice it isn't sent again. */
export async function notifyDepositOnce(
  accountName: string,
  { networkMode }: Pick<DepositPlace, "networkMode">,
  { swap_id: swapId, chain }: Pick<SwapOrder, "swap_id" | "chain">,
  txHash: string | undefined,
): Promise<void> {
  const key = [networkMode, swapId, txHash].join("|");
  if (!txHash || notified.has(key)) return;
  const signer = await signerOnChain(accountName, chain).catch(() => undefined);
  if (await notifySwapDeposit(networkMode, swapId, txHash, signer)) notified.add(key);
}

/** What became of a transfer that is open. */
async function checkKeptTransfer(place: DepositPlace, isLate: boolean): Promise<void> {
  const { checkTransfer, removeKeptTransfer } = await import("@/otherassets/kept/runTransfer");
  const transferRef = transferRefOf(place);
  const result = await checkTransfer(transferRef);
  const isDead = result?.finding.state === "dead" || result?.finding.state === "failedInBlock";
  // Nothing was paid, and nobody can try again: there is no deposit to wait for.
  if (isLate && isDead) await removeKeptTransfer(transferRef, result.transfer.id);
}

export async function syncDeposit(
  accountName: string,
  place: DepositPlace,
  order: SwapOrder,
): Promise<void> {
  const isLate = isSwapExpiredOrCanceled(order.status);
  if (!(order.status === "pending" || isLate) || order.source_tx_hash) return;
  let deposit = await readKnownDeposit(place);
  if (deposit.state === "open" && deposit.method !== "relay") {
    if (deposit.method === "transfer") await checkKeptTransfer(place, isLate);
    else {
      const { lookUpTokenPayment } = await import("./tokenPayment");
      await lookUpTokenPayment(place);
    }
    deposit = await readKnownDeposit(place);
  }
  if (deposit.state === "sent" && !isLate) {
    await notifyDepositOnce(accountName, place, order, deposit.txHash);
  }
}

/**
 * For whoever sees that an order has ended: nothing of its deposit is sent any more. What is known of it stays until the
 * money can no longer come back.
 */
export async function retireDeposit(place: DepositPlace, { status }: SwapOrder): Promise<void> {
  const { networkMode, swapId } = place;
  const { giveUpTransfer, removeKeptTransfer } = await import("@/otherassets/kept/runTransfer");
  const { removeSwapSubmission } = await import("../gasless/savedSubmission");
  const isOver = isSwapOver(status);
  if (isOver) useSwapDepositNoteStore.getState().remove(networkMode, swapId);
  const retire = isOver ? removeKeptTransfer : giveUpTransfer;
  await Promise.all([retire(transferRefOf(place)), removeSwapSubmission(place)]);
}
