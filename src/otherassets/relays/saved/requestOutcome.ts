// What became of a signed request. Whoever took "no answer" for "not paid" would sign a second one, and pay twice.
import { wait } from "@/base/async/wait";

/** `txHash` where the relay tells it. */
export type RequestEnd = { state: "paid"; txHash?: string } | { state: "unpaid" };
export type RequestOutcome = RequestEnd | { state: "open" };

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
const NODES_APART = 30;

/** Whether no node can miss any more what was carried out before the deadline. Both in Unix seconds. */
export const isOver = (chainTime: number, deadline: number): boolean =>
  chainTime > deadline + NODES_APART;

const ASK_AGAIN_AFTER_MS = 10_000;

/** Of a request that may have been carried out a moment ago: then it can't pay anew. False when nobody can tell. */
export async function isUsedByNow(isNonceUsed: () => Promise<boolean>): Promise<boolean> {
  try {
    // The node that is asked first may not have the last blocks yet.
    return (await isNonceUsed()) || (await wait(ASK_AGAIN_AFTER_MS).then(isNonceUsed));
  } catch {
    return false;
  }
}

/** The chain's word. A read that fails proves nothing. */
export async function askChain({
  deadline,
  chainTime,
  isNonceUsed,
  isNonceShared,
}: Reads): Promise<RequestOutcome> {
  try {
    // The time first: a nonce that is read after the deadline is the last word.
    const isLast = isOver(await chainTime(), deadline);
    if (isNonceShared && !isLast) return OPEN;
    if (await isNonceUsed()) return { state: "paid" };
    return isLast ? UNPAID : OPEN;
  } catch {
    return OPEN;
  }
}
