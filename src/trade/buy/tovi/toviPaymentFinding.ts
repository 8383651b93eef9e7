// Whether an order's payment in the payment token has reached the node. The payment's record can't tell, since it's
// saved before the payment is sent.
import type { NetworkMode } from "@/base/config/networkModes";
import { accountParams } from "@/chain/node/dazAccount";
import { findDAZTransaction } from "@/chain/node/dazTransaction";
import { isDAZAccount } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import type { BuyPaymentNote } from "../paying/useBuyPaymentNoteStore";
import { findingOf, saveFinding, usePaymentFindingStore } from "../paying/usePaymentFindingStore";
import type { PayOrderDetails } from "../payOrder";
import { isToviPaymentPending } from "./toviOrder";
import {
  toviPaymentKey,
  useToviBuyPaymentStore,
  type ToviOrderKey,
} from "./useToviBuyPaymentStore";

/** Identifies the payment in `usePaymentFindingStore`. */
export const toviPaymentName = (address: string, txHash: string): BuyPaymentNote => ({
  network: "norvane",
  address,
  key: txHash,
});

/** Call this once the node has accepted the payment. */
export const recordToviArrival = (
  { networkMode, accountAddress, id }: ToviOrderKey,
  txHash: string,
): void =>
  saveFinding(networkMode, id, toviPaymentName(accountAddress, txHash), { hasArrived: true });

/**
 * Checks whether the node has the current account's payment for an order, unless it's already known to have arrived.
 */
export async function findToviPayment(
  networkMode: NetworkMode,
  order: PayOrderDetails,
): Promise<void> {
  const account = currentAccount();
  if (!account || !isDAZAccount(account)) return;
  await useToviBuyPaymentStore.persist.whenLoaded();
  const { id } = order;
  const { shortAddress: accountAddress = "" } = account;
  const { payments } = useToviBuyPaymentStore.getState();
  const payment = payments[toviPaymentKey({ networkMode, accountAddress, id })];
  if (!payment || !isToviPaymentPending(payment, order)) return;

  const { txHash: txid } = payment;
  const name = toviPaymentName(accountAddress, txid);
  const hasArrived = () =>
    findingOf(usePaymentFindingStore.getState(), networkMode, id, name)?.hasArrived;
  if (hasArrived()) return;
  const params = { ...accountParams(account), txid };
  const found = await findDAZTransaction(params, networkMode).catch(() => undefined);
  // In the meantime, the run that sends the payment may have recorded its arrival.
  if (!hasArrived()) saveFinding(networkMode, id, name, { hasArrived: found !== undefined });
}
