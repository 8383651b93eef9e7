import type { NetworkMode } from "@/base/config/networkModes";
import { readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import { askChain, type RequestOutcome } from "../saved/requestOutcome";
import type { SavedTronForward } from "../saved/savedRequest";
import { gaslessSubmissionOrigin } from "../saved/submissionOrigin";
import { gaslessSubmissionKey, type SubmissionKey } from "../saved/submissionStore";
import { readTronTime } from "./tronContractCalls";
import { readTronGaslessNonceUsed } from "./tronForwarder";
import {
  getTronGaslessForwardStatus,
  isTronGaslessFailed,
  isTronGaslessIncluded,
} from "./tronRelay";

/** A sender has one saved transfer at most. */
export const tronForwardKey = (
  networkMode: NetworkMode,
  sender: string,
): SubmissionKey<SavedTronForward> => gaslessSubmissionKey("tron", networkMode, "tron", sender);

/** Asks the relay that the transfer was made for, and then the chain. */
export async function lookUpTronForward({
  networkMode,
  origin,
  forwarder,
  body,
}: SavedTronForward): Promise<RequestOutcome> {
  const isItsRelay = origin === gaslessSubmissionOrigin("tron", networkMode);
  const record = isItsRelay
    ? await getTronGaslessForwardStatus(networkMode, body.id).catch(() => undefined)
    : undefined;
  if (record && isTronGaslessIncluded(record.status)) {
    return { state: "paid", txHash: record.txId || undefined };
  }
  const { from, nonce, deadline } = body.request;
  const hasFailed = record !== undefined && isTronGaslessFailed(record.status);
  const client = createTronPublicClient(networkMode);
  return askChain({
    deadline: Number(deadline),
    async chainTime() {
      await readTronChainId(networkMode, client);
      // What the relay has given up counts as over. Yet somebody else may have carried it out.
      return hasFailed ? Infinity : readTronTime(client);
    },
    isNonceUsed: () =>
      readTronGaslessNonceUsed({
        networkMode,
        owner: from,
        nonce,
        forwarderAddress: forwarder,
        client,
      }),
    isNonceShared: false,
  });
}
