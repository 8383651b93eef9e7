// Finds out what became of signed deposits and tells the relay, even if the user has left the order's page. Nothing is
// signed or broadcast here.
import type { NetworkMode } from "@/base/config/networkModes";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { giveUpTransfer, checkTransfer, removeKeptTransfer } from "@/otherassets/kept/runTransfer";
import { isSameWallet } from "../../payment/payableOrder";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { isThorchainTerminalStatus } from "../relay/thorchainOrder";
import { cachedThorchainOrder } from "../relay/useThorchainOrderCacheStore";
import { thorchainDepositRepository } from "./depositRepository";
import { isDepositRunning, isReportRejected, reportDeposit } from "./reportDeposit";
import { depositOfOrder } from "./depositRecords";
import { useThorchainDepositStore, withWinner } from "./useThorchainDepositStore";

/** The transactions that have been checked since the app started. */
const checked = new Set<string>();

/**
 * Whether the deposit should be checked now. Once its order is over, it's checked only once per app start if the wallet
 * gave up on it, and only every ten minutes if the relay rejected its report.
 */
function isDue({ id, key, sender, isGivenUp, isSent }: KeptTransfer): boolean {
  const order = cachedThorchainOrder(sender.networkMode, key);
  const isOver =
    order !== undefined &&
    (isThorchainTerminalStatus(order.status) ||
      Date.parse(order.expires_at ?? "") <= swapRelayNow(sender.networkMode));
  // If the deposit arrived after all, it's reported until the relay accepts the report.
  const isFinal = (isGivenUp && !isSent) || isReportRejected(id);
  return !(isOver && isFinal && checked.has(id));
}

async function syncCoinDeposit(transfer: KeptTransfer, signer: SwapRequestSigner): Promise<void> {
  const { id, key: orderId, sender } = transfer;
  const transferRef = { ...sender, key: orderId };
  const result = await checkTransfer(transferRef);
  if (result && result.finding.state !== "noAnswer") checked.add(id);
  // The record is gone, or the user has resumed the deposit in the meantime.
  if (!result || result.transfer.id !== id || isDepositRunning(orderId)) return;
  switch (result.finding.state) {
    case "known": {
      const { id: txHash } = result.finding;
      const kept = depositOfOrder(orderId);
      if (kept) useThorchainDepositStore.getState().replace(withWinner(kept, txHash));
      checked.add(txHash);
      return reportDeposit({ networkMode: sender.networkMode, signer, orderId, txHash });
    }
    case "dead":
    case "failedInBlock":
      return removeKeptTransfer(transferRef, id);
    case "notFound": {
      const order = cachedThorchainOrder(sender.networkMode, orderId);
      // Otherwise, it could block later payments from this wallet.
      if (order && isThorchainTerminalStatus(order.status)) await giveUpTransfer(transferRef, id);
    }
  }
}

/** `addresses` are those of the account's wallets on all chains. */
export async function syncCoinDeposits(
  networkMode: NetworkMode,
  addresses: readonly string[],
  signer: SwapRequestSigner,
): Promise<void> {
  await thorchainDepositRepository.whenLoaded(5000);
  const waiting = thorchainDepositRepository.all().filter((transfer) => {
    const { sender, key } = transfer;
    const isOwn =
      sender.networkMode === networkMode &&
      addresses.some((own) => isSameWallet(own, sender.address));
    return isOwn && !depositOfOrder(key)?.submitted && !isDepositRunning(key) && isDue(transfer);
  });
  await Promise.all(waiting.map((transfer) => syncCoinDeposit(transfer, signer)));
}
