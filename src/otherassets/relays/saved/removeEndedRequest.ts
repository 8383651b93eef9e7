import { type RelayJoins, relayJoins } from "../joins";
import type { RequestEnd } from "./requestOutcome";
import type { SavedRequest } from "./savedRequest";
import { removeGaslessSubmission } from "./submissionStore";

async function tell(
  owner: RelayJoins["onSwapRequestEnded"] | undefined,
  request: SavedRequest,
  end: RequestEnd,
): Promise<void> {
  // The code that keeps the orders may still be on its way. Unheard of, the order would be paid once more.
  if (!owner && end.state === "paid") throw new Error("Nobody notes yet that the order is paid");
  await owner?.(request, end);
}

/** Whoever pays an order by it hears of its end first; when he fails, the request stays. */
export async function removeEndedRequest(
  key: string,
  request: SavedRequest,
  end: RequestEnd,
): Promise<void> {
  const { onBuyOrderRequestEnded, onSwapRequestEnded } = relayJoins();
  if (request.buyOrderId) await tell(onBuyOrderRequestEnded, request, end);
  if (request.swapId) await tell(onSwapRequestEnded, request, end);
  await removeGaslessSubmission(key);
}
