// While the relay has not seen a deposit, somebody has to find out whether it went out, and to tell the relay. Nothing
// is signed or broadcast here.
import type { SwapOrder } from "../relay/order";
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

export async function tendDeposit(
  accountName: string,
  place: DepositPlace,
  order: SwapOrder,
): Promise<void> {
  if (order.status !== "pending" || order.source_tx_hash) return;
  let deposit = await readKnownDeposit(place);
  if (deposit.state === "open" && deposit.road !== "relay") {
    if (deposit.road === "transfer") {
      const { lookAtTransfer } = await import("@/otherassets/kept/runTransfer");
      await lookAtTransfer(transferPlaceOf(place));
    } else {
      const { lookUpTokenPayment } = await import("./tokenPayment");
      await lookUpTokenPayment(place);
    }
    deposit = await readKnownDeposit(place);
  }
  if (deposit.state === "sent") await tellOfDeposit(accountName, place, order, deposit.txHash);
}

/** For whoever sees that an order has ended: what was kept for its deposit has no use any more. */
export async function forgetDeposit(place: DepositPlace): Promise<void> {
  const { networkMode, swapId } = place;
  const { releaseTransfer } = await import("@/otherassets/kept/runTransfer");
  const { removeSwapSubmission } = await import("../gasless/savedSubmission");
  useSwapDepositNoteStore.getState().remove(networkMode, swapId);
  await Promise.all([releaseTransfer(transferPlaceOf(place)), removeSwapSubmission(place)]);
}
