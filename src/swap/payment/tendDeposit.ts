// While the relay has not seen a deposit, somebody has to find out whether it went out, and to tell the relay. Nothing
// is signed or broadcast here, and nothing of an order that has ended is ever broadcast again.
import { hasSwapRunOut, isSwapOver, type SwapOrder } from "../relay/order";
import { signerOnChain } from "../relay/walletSigner";
import { notifySwapDeposit } from "../relay/swapRelayClient";
import { readKnownDeposit, transferPlaceOf, type DepositPlace } from "./knownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";

/** Deposits of which the relay has heard since the app was started. */
const told = new Set<string>();

/** Once the relay has taken the notice it isn't sent again. */
export async function tellOfDeposit(
  accountName: string,
  { networkMode }: Pick<DepositPlace, "networkMode">,
  { swap_id: swapId, chain }: Pick<SwapOrder, "swap_id" | "chain">,
  txHash: string | undefined,
): Promise<void> {
  const key = [networkMode, swapId, txHash].join("|");
  if (!txHash || told.has(key)) return;
  const signer = await signerOnChain(accountName, chain).catch(() => undefined);
  if (await notifySwapDeposit(networkMode, swapId, txHash, signer)) told.add(key);
}

/** What became of a transfer that is open. */
async function lookAtDeposit(place: DepositPlace, isLate: boolean): Promise<void> {
  const { lookAtTransfer, removeKeptTransfer } = await import("@/otherassets/kept/runTransfer");
  const transferPlace = transferPlaceOf(place);
  const look = await lookAtTransfer(transferPlace);
  const isLost = look?.finding.state === "dead" || look?.finding.state === "failedInBlock";
  // Nothing was paid, and nobody can try again: there is no deposit to wait for.
  if (isLate && isLost) await removeKeptTransfer(transferPlace, look.transfer.id);
}

export async function tendDeposit(
  accountName: string,
  place: DepositPlace,
  order: SwapOrder,
): Promise<void> {
  const isLate = hasSwapRunOut(order.status);
  if (!(order.status === "pending" || isLate) || order.source_tx_hash) return;
  let deposit = await readKnownDeposit(place);
  if (deposit.state === "open" && deposit.method !== "relay") {
    if (deposit.method === "transfer") await lookAtDeposit(place, isLate);
    else {
      const { lookUpTokenPayment } = await import("./tokenPayment");
      await lookUpTokenPayment(place);
    }
    deposit = await readKnownDeposit(place);
  }
  if (deposit.state === "sent" && !isLate) {
    await tellOfDeposit(accountName, place, order, deposit.txHash);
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
  await Promise.all([retire(transferPlaceOf(place)), removeSwapSubmission(place)]);
}
