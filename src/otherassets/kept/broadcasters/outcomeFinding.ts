import type { OtherAssetsTxOutcome } from "../../chains/records";
import type { Finding } from "../keptTransfer";

/**
 * For Solana and Tron, whose outcomes include "expired". There, "pending" may also mean that the node doesn't know the
 * transfer, so it counts as not found.
 */
export function findingOf({ status, txHash: id }: OtherAssetsTxOutcome): Finding {
  switch (status) {
    case "confirmed":
      return { state: "known", id, isInBlock: true };
    case "reverted":
      return { state: "failedInBlock", id };
    case "expired":
      return { state: "dead", reason: "expired" };
    case "pending":
      return { state: "notFound" };
    default:
      return { state: "noAnswer" };
  }
}
