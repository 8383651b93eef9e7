import { checkTransfer } from "@/otherassets/kept/runTransfer";
import { readKnownDeposit, transferRefOf, type DepositPlace } from "../payment/knownDeposit";

/**
 * What the chain says about a buy's deposit:
 * - failed: nothing was paid, and the order can be paid again
 * - notFound: the chain doesn't know it, but it may still arrive
 */
export type ReceiptFinding = { state: "failed" | "notFound"; txHash: string } | undefined;

/**
 * Whether the order can be paid again. That's only possible once the transfer relay's saved request is gone, so this
 * removes it if it has ended.
 */
async function confirmUnpaid(place: DepositPlace): Promise<boolean> {
  const { networkMode, network, wallet: sender, swapId } = place;
  if (network && sender) {
    const { clearEndedRequest } = await import("@/otherassets/relays/saved/orderRequest");
    await clearEndedRequest({ networkMode, network, sender, swapId });
  }
  return (await readKnownDeposit(place)).state === "none";
}

/** `txHash` may belong to an earlier attempt. So if there's a kept transfer, only its status counts. */
export async function checkReceipt(
  place: DepositPlace,
  txHash: string,
  isReverted: boolean,
): Promise<ReceiptFinding> {
  const result = await checkTransfer(transferRefOf(place));
  if (!result) {
    return isReverted && (await confirmUnpaid(place)) ? { state: "failed", txHash } : undefined;
  }
  const { id } = result.transfer;
  switch (result.finding.state) {
    case "dead":
    case "failedInBlock":
      return { state: "failed", txHash: id };
    case "notFound":
      return { state: "notFound", txHash: id };
    default:
      return undefined;
  }
}
