import type { TronWeb } from "tronweb";
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import { readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import {
  isPastDeadline,
  readOutcomeOnChain,
  isNonceUsedAfterRecheck,
  type RequestOutcome,
} from "../saved/requestOutcome";
import type { SavedTronForward } from "../saved/savedRequest";
import { gaslessSubmissionOrigin } from "../saved/submissionOrigin";
import {
  gaslessSubmissionKey,
  readGaslessSubmission,
  type SubmissionKey,
} from "../saved/submissionStore";
import {
  type FailedForward,
  isRecent,
  readFailedForwards,
  updateFailedForwards,
} from "../saved/failedForwards";
import { readTronTime } from "./tronContractCalls";
import { readTronGaslessNonceUsed } from "./tronForwarder";
import {
  getTronGaslessForwardStatus,
  isTronGaslessFailed,
  isTronGaslessIncluded,
  type TronGaslessStatusRecord,
} from "./tronRelay";

/** A sender has at most one saved transfer. */
export const tronForwardKey = (
  networkMode: NetworkMode,
  sender: string,
): SubmissionKey<SavedTronForward> => gaslessSubmissionKey("tron", networkMode, "tron", sender);

/** The relay may need a moment to notice that its own transaction is on the chain. */
const RECHECK_DELAY_MS = 3000;

/**
 * The status at the relay that the transfer was signed for. Undefined if that relay doesn't report one or is no longer
 * the configured one.
 */
export const fetchTronRelayStatus = async ({
  networkMode,
  origin,
  body,
}: SavedTronForward): Promise<TronGaslessStatusRecord | undefined> =>
  origin === gaslessSubmissionOrigin("tron", networkMode)
    ? getTronGaslessForwardStatus(networkMode, body.id).catch(() => undefined)
    : undefined;

const isNonceUsed = ({ networkMode, forwarder, body }: FailedForward, client?: TronWeb) => {
  const { from: owner, nonce } = body.request;
  return readTronGaslessNonceUsed({
    networkMode,
    owner,
    nonce,
    forwarderAddress: forwarder,
    client,
  });
};

export const isForwardNonceUsed = (forward: FailedForward): Promise<boolean> =>
  isNonceUsedAfterRecheck(() => isNonceUsed(forward));

/** Asks the relay first, then the chain. */
export async function lookUpTronForward(forward: SavedTronForward): Promise<RequestOutcome> {
  const { networkMode, body } = forward;
  const txIdIn = (record: TronGaslessStatusRecord | undefined) =>
    (record && isTronGaslessIncluded(record.status) && record.txId) || undefined;

  const record = await fetchTronRelayStatus(forward);
  if (record && isTronGaslessIncluded(record.status)) {
    return { state: "paid", txHash: txIdIn(record) };
  }
  const { deadline } = body.request;
  const hasFailed = record !== undefined && isTronGaslessFailed(record.status);
  const client = createTronPublicClient(networkMode);
  const outcome = await readOutcomeOnChain({
    deadline: Number(deadline),
    async chainTime() {
      await readTronChainId(networkMode, client);
      // A transfer that the relay has given up on counts as expired. The nonce is still checked, since someone else may
      // have carried it out.
      return hasFailed ? Infinity : readTronTime(client);
    },
    isNonceUsed: () => isNonceUsed(forward, client),
    isNonceShared: false,
  });
  if (outcome.state === "unpaid" && hasFailed) {
    return { ...outcome, relayStatus: record.status === "rejected" ? "rejected" : "failed" };
  }
  if (outcome.state !== "paid" || !record || hasFailed) return outcome;
  await wait(RECHECK_DELAY_MS);
  return { state: "paid", txHash: txIdIn(await fetchTronRelayStatus(forward)) };
}

/**
 * Call this before paying a recipient again. "paid" if someone has carried out a transfer to them that had failed.
 * That's only reported once, unless it paid an order. Otherwise, returns the failed transfers that can still be carried
 * out.
 */
export async function lookUpFailedForwards(
  key: SubmissionKey<SavedTronForward>,
  { networkMode, to, buyOrderId }: { networkMode: NetworkMode; to: string; buyOrderId?: string },
): Promise<"paid" | readonly FailedForward[]> {
  const failed = (await readFailedForwards(key)).filter(
    (one) => one.body.request.to === to && one.buyOrderId === buyOrderId,
  );
  if (failed.length === 0) return [];
  const client = createTronPublicClient(networkMode);
  // Read the time first, since only a nonce that's read after the deadline is conclusive.
  const chainTime = await readTronTime(client);
  // If the saved transfer has replaced a failed one, the used nonce may be its own.
  const saved = await readGaslessSubmission(key).catch(() => null);
  const open = failed.filter(
    (one) => isRecent(one, chainTime) && one.body.request.nonce !== saved?.body.request.nonce,
  );
  for (const one of open) {
    if (await isNonceUsed(one, client)) {
      if (!buyOrderId) await updateFailedForwards(key, one, { state: "paid" });
      return "paid";
    }
  }
  return open.filter(({ body }) => !isPastDeadline(chainTime, Number(body.request.deadline)));
}
