import { orderHandlersOf } from "../orderHandlers";
import type { FinalRequestOutcome } from "./requestOutcome";
import type { SavedRequest } from "./savedRequest";
import { removeGaslessSubmission } from "./submissionStore";

/**
 * Whoever pays an order by it hears of its end first. While he can't be had, or fails, the request stays: unheard of,
 * the order would be paid once more.
 */
export async function removeEndedRequest(
  key: string,
  request: SavedRequest,
  outcome: FinalRequestOutcome,
): Promise<void> {
  for (const handler of await orderHandlersOf(request))
    await handler.onRequestEnded(request, outcome);
  await removeGaslessSubmission(key);
}
