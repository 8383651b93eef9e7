// Until the swap relay has seen a deposit, the wallet has to find out whether it was sent, and notify the relay.
// Nothing is signed or broadcast here, and the deposit of an order that has ended is never broadcast again.
import { isSwapExpiredOrCanceled, isSwapOver, type SwapOrder } from "../relay/order";
import { signerOnChain } from "../relay/walletSigner";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { readKnownDeposit, transferRefOf, type DepositPlace } from "./knownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

/** Deposits that the relay has been notified of since the app started. */
const notified = new Set<string>();

/** Notifies the relay of a deposit, unless an earlier notice was accepted. */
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

/** Finds out what became of a transfer whose outcome is unknown. */
async function checkKeptTransfer(place: DepositPlace, isLate: boolean): Promise<void> {
  const { checkTransfer, removeKeptTransfer } = await import("@/otherassets/kept/runTransfer");
  const transferRef = transferRefOf(place);
  const result = await checkTransfer(transferRef);
  const isDead = result?.finding.state === "dead" || result?.finding.state === "failedInBlock";
  // Nothing was paid, and the order can't be paid anymore, so there's no deposit left to wait for.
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
  if (deposit.state === "unknown" && deposit.method !== "relay") {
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
 * Call this when an order has ended, so that its deposit is never sent again. If the order expired or was canceled, the
 * deposit's record stays, because a late deposit is still refunded.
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
