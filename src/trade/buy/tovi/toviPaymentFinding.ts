// Whether an order's payment in the payment token has reached the node. It is written down before it is sent, so that its
// record alone doesn't tell.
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

/** Under which its finding is kept. */
export const toviPaymentName = (address: string, txHash: string): BuyPaymentNote => ({
  network: "norvane",
  address,
  key: txHash,
});

/** The node has taken it. */
export const recordToviArrival = (
  { networkMode, accountAddress, id }: ToviOrderKey,
  txHash: string,
): void =>
  saveFinding(networkMode, id, toviPaymentName(accountAddress, txHash), { hasArrived: true });

/** Asks the node for the current account's payment of an order, until it has it. */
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
  // Meanwhile the run that pays it may have heard of the node.
  if (!hasArrived()) saveFinding(networkMode, id, name, { hasArrived: found !== undefined });
}
