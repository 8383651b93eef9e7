import type { OtherAssetsTxOutcome } from "../../chains/records";
import type { Finding } from "../keptTransfer";

/** For chains whose outcome tells whether the transfer has expired. One that only waits there is not found yet. */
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
