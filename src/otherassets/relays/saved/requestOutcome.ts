// What became of a signed request. Whoever took "no answer" for "not paid" would sign a second one, and pay twice.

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

/** The chain's word. A read that fails proves nothing. */
export async function askChain({
  deadline,
  chainTime,
  isNonceUsed,
  isNonceShared,
}: Reads): Promise<RequestOutcome> {
  try {
    // The time first: a nonce that is read after the deadline is the last word.
    const isOver = (await chainTime()) > deadline;
    if (isNonceShared && !isOver) return OPEN;
    if (await isNonceUsed()) return { state: "paid" };
    return isOver ? UNPAID : OPEN;
  } catch {
    return OPEN;
  }
}
