import { orderHandlersOf } from "../orderOwners";
import type { RequestEnd } from "./requestOutcome";
import type { SavedRequest } from "./savedRequest";
import { removeGaslessSubmission } from "./submissionStore";

/**
 * Whoever pays an order by it hears of its end first. While he can't be had, or fails, the request stays: unheard of,
 * the order would be paid once more.
 */
export async function removeEndedRequest(
  key: string,
  request: SavedRequest,
  end: RequestEnd,
): Promise<void> {
  for (const owner of await orderHandlersOf(request)) await owner.onRequestEnded(request, end);
  await removeGaslessSubmission(key);
}
