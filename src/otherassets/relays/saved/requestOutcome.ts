// Finds out what became of a signed request. A missing response must never count as "unpaid", since the wallet would
// then sign a second request and pay twice.
import { wait } from "@/base/async/wait";

/** `txHash` and `relayStatus` are set if the relay reports them. Only the Tron relay's outcomes can be "rejected". */
export type FinalRequestOutcome =
  | { state: "paid"; txHash?: string }
  | { state: "unpaid"; relayStatus?: "failed" | "rejected" };
export type RequestOutcome = FinalRequestOutcome | { state: "unknown" };

export const UNKNOWN = { state: "unknown" } as const;
export const UNPAID = { state: "unpaid" } as const;

type Reads = {
  /** In Unix seconds. */
  deadline: number;
  chainTime: () => Promise<number>;
  /** Asks the forwarder contract that the request was signed for. */
  isNonceUsed: () => Promise<boolean>;
  /** Other requests may have the same nonce. If so, a used nonce counts as paid only after the deadline. */
  isNonceShared: boolean;
};

/** The nodes behind one URL aren't always in sync: some are a few blocks behind. */
const MAX_NODE_LAG_SECONDS = 30;

/**
 * Whether the deadline passed long enough ago that even a node that's behind knows everything that was carried out
 * before the deadline. Both times are in Unix seconds.
 */
export const isPastDeadline = (chainTime: number, deadline: number): boolean =>
  chainTime > deadline + MAX_NODE_LAG_SECONDS;

const RECHECK_DELAY_MS = 10_000;

/**
 * Whether the request's nonce has been used, which means that the request can't pay again. Call this if the request may
 * have just been carried out. False if a read fails.
 */
export async function isNonceUsedAfterRecheck(
  isNonceUsed: () => Promise<boolean>,
): Promise<boolean> {
  try {
    // The first node to respond may not have the latest blocks yet.
    return (await isNonceUsed()) || (await wait(RECHECK_DELAY_MS).then(isNonceUsed));
  } catch {
    return false;
  }
}

/** What the chain says about the request. If a read fails, the outcome stays unknown. */
export async function readOutcomeOnChain({
  deadline,
  chainTime,
  isNonceUsed,
  isNonceShared,
}: Reads): Promise<RequestOutcome> {
  try {
    // Read the time first, since only a nonce that's read after the deadline is conclusive.
    const isExpired = isPastDeadline(await chainTime(), deadline);
    if (isNonceShared && !isExpired) return UNKNOWN;
    if (await isNonceUsed()) return { state: "paid" };
    return isExpired ? UNPAID : UNKNOWN;
  } catch {
    return UNKNOWN;
  }
}
