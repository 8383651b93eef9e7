import { checkTransfer } from "@/otherassets/kept/runTransfer";
import { readKnownDeposit, transferRefOf, type DepositPlace } from "../payment/knownDeposit";

/**
 * What the chain says of a buy's deposit:
 * - failed: nothing was paid, and the order can be paid again
 * - lost: the chain doesn't know it, and it may still arrive
 */
export type Finding = { state: "failed" | "notFound"; txHash: string } | undefined;

/** The transfer relay's request for it is looked up first: as long as it is here, nothing can be paid anew. */
async function confirmUnpaid(place: DepositPlace): Promise<boolean> {
  const { networkMode, network, wallet: sender, swapId } = place;
  if (network && sender) {
    const { clearEndedRequest } = await import("@/otherassets/relays/saved/orderRequest");
    await clearEndedRequest({ networkMode, network, sender, swapId });
  }
  return (await readKnownDeposit(place)).state === "none";
}

/** The hash that was watched may be that of an earlier try: only the look at the kept transfer decides. */
export async function checkReceipt(
  place: DepositPlace,
  txHash: string,
  isReverted: boolean,
): Promise<Finding> {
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
