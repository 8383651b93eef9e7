import { relayJoins } from "../joins";
import type { RequestEnd } from "./requestOutcome";
import type { SavedRequest } from "./savedRequest";
import { removeGaslessSubmission } from "./submissionStore";

/** Whoever pays an order by it hears of its end first; when he fails, the request stays. */
export async function removeEndedRequest(
  key: string,
  request: SavedRequest,
  end: RequestEnd,
): Promise<void> {
  const { onBuyOrderRequestEnded, onSwapRequestEnded } = relayJoins();
  if (request.buyOrderId) await onBuyOrderRequestEnded?.(request, end);
  if (request.swapId) await onSwapRequestEnded?.(request, end);
  await removeGaslessSubmission(key);
}
