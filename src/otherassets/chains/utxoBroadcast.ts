// Broadcasts a kept transfer on Bitcoin or Zcash. Its inputs show whether it can still go through: once another
// transaction has spent one of them, it can't.
import type { NetworkMode } from "@/base/config/networkModes";
import { responseErrorFor } from "./indexerApi";
import { rememberSpent } from "./justSpent";
import {
  type BroadcastError,
  deliverKept,
  type RejectedTransferStatus,
  type Verdict,
} from "./keptBroadcast";

/** A signed transfer, kept until it settles. `broadcast` changes its last two fields. */
export type KeptUtxoTransfer = {
  txid: string;
  hex: string;
  /** The outputs that it spends, each as "txid:index". */
  outpoints: readonly string[];
  /** Set once the network has it. */
  submittedTxid?: string | null;
  /** An earlier attempt may have reached the network. */
  mayBeInFlight: boolean;
};

/** `txid` is the transaction that spent it, if the indexer names it. */
export type Outspend = { spent: boolean; txid?: string };

type RejectionReason = "rejected" | "feeTooLow" | "conflict" | "dust" | "expired";
export type UtxoBroadcastReason = RejectionReason | "transient" | "inputsSpent";
type PostFailure = RejectionReason | "transient" | "alreadyKnown" | "inputsMissing";

/** The first pattern that matches a node's message decides what it means. */
export type NodeTexts = readonly (readonly [RegExp, PostFailure])[];

const MAX_DETAIL_LENGTH = 200;

type UtxoChain<Transfer> = {
  postTag: string;
  texts: NodeTexts;
  /** Resolves to the txid that the node returns. */
  post(networkMode: NetworkMode, hex: string): Promise<string>;
  isKnown(networkMode: NetworkMode, txid: string): Promise<boolean>;
  readOutspend(networkMode: NetworkMode, outpoint: string): Promise<Outspend>;
  /** Whether the transfer expired without being mined. */
  hasExpired?(networkMode: NetworkMode, transfer: Transfer): Promise<boolean>;
  failure(
    reason: UtxoBroadcastReason,
    dropSignedTransaction: boolean,
    detail?: string,
  ): BroadcastError<UtxoBroadcastReason>;
};

export function createUtxoBroadcast<Transfer extends KeptUtxoTransfer>({
  postTag,
  texts,
  post,
  isKnown,
  readOutspend,
  hasExpired = async () => false,
  failure,
}: UtxoChain<Transfer>) {
  /** Only a rejection by the node is definite. After any other error, the transfer may have arrived. */
  const classify = (error: unknown): PostFailure => {
    const answer = responseErrorFor(postTag, error);
    if (!answer || answer.status === 429 || answer.status! >= 500) return "transient";
    const responseText = answer.responseText ?? "";
    return texts.find(([pattern]) => pattern.test(responseText))?.[1] ?? "rejected";
  };

  const readSpent = async (networkMode: NetworkMode, outpoints: readonly string[]) => {
    const reads = outpoints.map((outpoint) => readOutspend(networkMode, outpoint));
    return (await Promise.all(reads)).filter(({ spent }) => spent);
  };

  const checkInputs = async (
    mode: NetworkMode,
    transfer: Transfer,
  ): Promise<RejectedTransferStatus> => {
    if (await isKnown(mode, transfer.txid)) return "sent";
    const spenders = (await readSpent(mode, transfer.outpoints)).map(({ txid }) => txid);
    if (spenders.includes(transfer.txid)) return "sent";
    return spenders.some((txid) => txid !== undefined) ? "dead" : "unknown";
  };

  // Check the height first. Otherwise, the last block that can include the transfer might come between the two checks,
  // and a mined transfer would count as expired.
  const checkExpiry = async (
    mode: NetworkMode,
    transfer: Transfer,
  ): Promise<RejectedTransferStatus> => {
    const isOver = await hasExpired(mode, transfer);
    if (await isKnown(mode, transfer.txid)) return "sent";
    return isOver ? "dead" : "rejected";
  };

  return {
    classify,

    /** Resolves to the txid once the network has the transfer. Rejects only with the chain's `BroadcastError`. */
    async broadcast(networkMode: NetworkMode, transfer: Transfer): Promise<string> {
      if (transfer.submittedTxid) return transfer.submittedTxid;
      const { txid, hex } = transfer;
      await deliverKept<UtxoBroadcastReason>(transfer, {
        isKnown: () => isKnown(networkMode, txid),
        failure,
        send: async () => {
          if ((await post(networkMode, hex)) === txid) return;
          throw failure("rejected", false, "Broadcast returned a different txid");
        },
        classify(error): Verdict<UtxoBroadcastReason> {
          const kind = classify(error);
          if (kind === "transient") return "unknown";
          if (kind === "alreadyKnown") return "sent";
          const answer = responseErrorFor(postTag, error);
          const about = {
            detail: answer?.responseText?.slice(0, MAX_DETAIL_LENGTH),
            mayHaveArrivedBefore: answer?.mayHaveArrivedBefore,
          };
          switch (kind) {
            case "inputsMissing":
              return {
                ...about,
                reason: "inputsSpent",
                checkChain: () => checkInputs(networkMode, transfer),
              };
            case "expired":
              return {
                ...about,
                reason: kind,
                checkChain: () => checkExpiry(networkMode, transfer),
              };
            default:
              return { ...about, reason: kind };
          }
        },
      });
      transfer.submittedTxid = txid;
      await rememberSpent(transfer.outpoints);
      return txid;
    },

    /** Whether a kept transfer no longer blocks a new one: the network has it, or never will. */
    async isSettled(networkMode: NetworkMode, transfer: Transfer): Promise<boolean> {
      const isOver = await hasExpired(networkMode, transfer);
      if (isOver || (await isKnown(networkMode, transfer.txid))) return true;
      return (await readSpent(networkMode, transfer.outpoints)).length > 0;
    },
  };
}
