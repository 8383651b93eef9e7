// The saved payments for DApps' requests. While a payment may still go through, the DApp must not be told that its
// request was rejected.
import { idsOf, type KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { checkTransfer } from "@/otherassets/kept/runTransfer";
import { keptTransfers, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { chainInfoOf } from "../chains";
import type { SessionRequest } from "../kit/events";
import { broadcasterOf } from "./chainAccess";
import { chainIdOf, SEND_METHOD } from "./parseRequest";

export const keyOfRequest = ({ topic, id }: Pick<SessionRequest, "topic" | "id">): string =>
  `${topic}|${id}`;

export const keptOf = (
  transfers: readonly KeptTransfer[],
  request: SessionRequest,
): KeptTransfer | undefined => transfers.find(({ key }) => key === keyOfRequest(request));

export const findKeptRequest = (request: SessionRequest): KeptTransfer | undefined =>
  keptOf(keptTransfers(), request);

type RequestStatus =
  /** new: no payment was signed. dead: what was signed can never go through. */
  | { is: "new" | "dead" }
  /** Includes a transaction that failed in its block. The DApp can read the outcome from the chain. */
  | { is: "sent"; hash: string }
  | { is: "unknown" };

/** Finds out what happened to a request that may have been sent before the app was restarted. */
export async function requestStatusOf(request: SessionRequest): Promise<RequestStatus> {
  if (request.params.request.method !== SEND_METHOD) return { is: "new" };
  await loadKeptTransfers();
  const kept = findKeptRequest(request);
  if (!kept) return { is: "new" };
  if (kept.isSent && idsOf(kept).length === 1) return { is: "sent", hash: kept.id };
  const chainInfo = chainInfoOf(chainIdOf(request));
  if (!chainInfo) return { is: "unknown" };
  const checked = await checkTransfer({
    ...kept.sender,
    key: kept.key,
    broadcaster: broadcasterOf(chainInfo),
  });
  switch (checked?.finding.state) {
    case "known":
    case "failedInBlock":
      return { is: "sent", hash: checked.finding.id };
    case "dead":
      return { is: "dead" };
    default:
      return { is: "unknown" };
  }
}
