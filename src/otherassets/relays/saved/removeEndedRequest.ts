import { orderHandlersOf } from "../orderHandlers";
import type { FinalRequestOutcome } from "./requestOutcome";
import type { SavedRequest, SavedTronForward } from "./savedRequest";
import {
  removeGaslessSubmission,
  saveGaslessSubmission,
  type SubmissionKey,
} from "./submissionStore";

/** Where a sender's last request for the Tron relay is kept if it failed, so that the next one can replace it. */
export const failedForwardKey = (key: string): SubmissionKey<SavedTronForward> => `${key}.failed`;

/**
 * First notifies the handlers of the orders that the request pays. If one of them fails or can't be loaded, the request
 * stays, since the order could otherwise be paid twice.
 */
export async function removeEndedRequest(
  key: string,
  request: SavedRequest,
  outcome: FinalRequestOutcome,
): Promise<void> {
  for (const handler of await orderHandlersOf(request))
    await handler.onRequestEnded(request, outcome);
  if ("forwarder" in request && outcome.state === "unpaid" && !outcome.isRejected)
    await saveGaslessSubmission(failedForwardKey(key), request);
  await removeGaslessSubmission(key);
}
