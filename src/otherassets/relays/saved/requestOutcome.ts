// What became of a signed request. Whoever took "no answer" for "not paid" would sign a second one, and pay twice.
import { wait } from "@/base/async/wait";

/** `txHash` where the relay tells it. */
export type FinalRequestOutcome = { state: "paid"; txHash?: string } | { state: "unpaid" };
export type RequestOutcome = FinalRequestOutcome | { state: "open" };

export const OPEN = { state: "open" } as const;
export const UNPAID = { state: "unpaid" } as const;

type Reads = {
  /** In Unix seconds. */
  deadline: number;
  chainTime: () => Promise<number>;
  /** At the forwarder that the request was made for. */
  isNonceUsed: () => Promise<boolean>;
  /** Another request may have used the nonce: then it proves the payment only once nobody can use it any more. */
  isNonceShared: boolean;
};

/** In seconds. Of the nodes behind one address some are a few blocks behind the others. */
const MAX_NODE_LAG_SECONDS = 30;

/** Whether no node can miss any more what was carried out before the deadline. Both in Unix seconds. */
export const isPastDeadline = (chainTime: number, deadline: number): boolean =>
  chainTime > deadline + MAX_NODE_LAG_SECONDS;

const RECHECK_DELAY_MS = 10_000;

/** Of a request that may have been carried out a moment ago: then it can't pay anew. False when nobody can tell. */
export async function isNonceUsedAfterRecheck(
  isNonceUsed: () => Promise<boolean>,
): Promise<boolean> {
  try {
    // The node that is asked first may not have the last blocks yet.
    return (await isNonceUsed()) || (await wait(RECHECK_DELAY_MS).then(isNonceUsed));
  } catch {
    return false;
  }
}

/** The chain's word. A read that fails proves nothing. */
export async function readOutcomeOnChain({
  deadline,
  chainTime,
  isNonceUsed,
  isNonceShared,
}: Reads): Promise<RequestOutcome> {
  try {
    // The time first: a nonce that is read after the deadline is the last word.
    const isExpired = isPastDeadline(await chainTime(), deadline);
    if (isNonceShared && !isExpired) return OPEN;
    if (await isNonceUsed()) return { state: "paid" };
    return isExpired ? UNPAID : OPEN;
  } catch {
    return OPEN;
  }
}
