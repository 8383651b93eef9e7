// A signed transfer of SOL goes through at most once. Resending the same bytes is safe, since the chain accepts a
// signature only once, and not at all after a known block height.
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { getSolanaRpcUrl } from "../../endpoints/urls";
import {
  BroadcastError,
  deliverKept,
  type RejectedTransferStatus,
  type Verdict,
} from "../keptBroadcast";
import {
  getSolanaFinalizedBlockHeight,
  getSolanaSignatureStatus,
  sendSolanaTransaction,
} from "./solanaReads";
import { SolanaRpcError } from "./solanaRpc";

/** A signed transfer, kept until it settles. `broadcastCachedSolanaTransfer` changes its last two fields. */
export type CachedSolanaTransfer = {
  signature: string;
  /** The full transaction in base64. */
  serialized: string;
  lastValidBlockHeight: number;
  /** Set once a node has it. */
  submittedSignature: string | null;
  /** An earlier attempt may have reached the node. */
  mayBeInFlight: boolean;
};

type RejectionReason =
  | "expired"
  | "insufficientFunds"
  | "senderBelowRent"
  | "recipientBelowRent"
  | "rejected";
type SolanaBroadcastReason = RejectionReason | "transient";

export class SolanaBroadcastError extends BroadcastError<SolanaBroadcastReason> {
  constructor(reason: SolanaBroadcastReason, dropSignedTransaction: boolean, detail?: string) {
    super("Solana", reason, dropSignedTransaction, detail);
  }
}

type SolanaSendFailure =
  | "alreadyProcessed"
  | "blockhashNotFound"
  | "insufficientFundsForRent"
  | "insufficientFunds"
  | "rejected"
  | "transient";

/** The first pattern that matches decides what a rejection means. */
const NODE_TEXTS: readonly (readonly [RegExp, SolanaSendFailure])[] = [
  [/AlreadyProcessed|already been processed/i, "alreadyProcessed"],
  [/BlockhashNotFound|Blockhash not found/i, "blockhashNotFound"],
  [/InsufficientFundsForRent/i, "insufficientFundsForRent"],
  // The system program's own code 1: the sender has less than the amount.
  [/InsufficientFundsForFee|AccountNotFound|"Custom":1(?!\w)/i, "insufficientFunds"],
];
/** Invalid request, unknown method, invalid parameters, wrong signature. */
const REJECTING_CODES = [-32600, -32601, -32602, -32003];

/** Only a rejection by the node is definite. After any other error, the transfer may have arrived. */
export function classifySolanaBroadcastError(error: unknown): SolanaSendFailure {
  if (!(error instanceof SolanaRpcError) || error.code === undefined) return "transient";
  const { txError, rpcMessage = "", code } = error;
  const errorText = `${typeof txError === "string" ? txError : JSON.stringify(txError)} ${rpcMessage}`;
  const known = NODE_TEXTS.find(([pattern]) => pattern.test(errorText));
  if (known) return known[1];
  return txError !== undefined || REJECTING_CODES.includes(code) ? "rejected" : "transient";
}

/** Which account would be left with too little, as its index in the message. 0 is the sender. */
export function getSolanaRentErrorAccountIndex(error: unknown): number | undefined {
  const { txError } = error instanceof SolanaRpcError ? error : {};
  const { InsufficientFundsForRent: rent } = fieldsOf(txError);
  const { account_index: index } = fieldsOf(rent);
  return typeof index === "number" ? index : undefined;
}

/**
 * Regular nodes forget transactions after a few days, so this also checks the history endpoint. Otherwise, a transfer
 * that went through could look as if it had never arrived, and be paid again.
 */
async function isKnown(networkMode: NetworkMode, signature: string): Promise<boolean> {
  if ((await getSolanaSignatureStatus(networkMode, signature)) !== null) return true;
  if (!getSolanaRpcUrl(networkMode, "history")) return false;
  const options = { endpoint: "history" } as const;
  return (await getSolanaSignatureStatus(networkMode, signature, options)) !== null;
}

/** Whether the transfer expired without reaching the chain. */
export async function isSolanaTransactionExpired(
  networkMode: NetworkMode,
  signature: string,
  lastValidBlockHeight: number,
): Promise<boolean> {
  // Read the height first. Otherwise, the last block that can include the transfer might come between the two reads.
  const height = await getSolanaFinalizedBlockHeight(networkMode);
  return height > lastValidBlockHeight && !(await isKnown(networkMode, signature));
}

/**
 * Resolves to the signature once a node has the transfer, although the network may still lose it. Rejects only with a
 * `SolanaBroadcastError`.
 */
export async function broadcastCachedSolanaTransfer(
  networkMode: NetworkMode,
  transfer: CachedSolanaTransfer,
): Promise<string> {
  if (transfer.submittedSignature) return transfer.submittedSignature;
  const { signature, serialized, lastValidBlockHeight } = transfer;

  const checkBlockhash = async (): Promise<RejectedTransferStatus> => {
    if (await isKnown(networkMode, signature)) return "sent";
    const isOver = await isSolanaTransactionExpired(networkMode, signature, lastValidBlockHeight);
    return isOver ? "dead" : "unknown";
  };

  await deliverKept<RejectionReason>(transfer, {
    failure: (...about) => new SolanaBroadcastError(...about),
    send: async () => {
      if ((await sendSolanaTransaction(networkMode, serialized)) !== signature) {
        console.warn("Solana RPC returned a different signature than the signed one");
      }
    },
    classify(error): Verdict<RejectionReason> {
      const kind = classifySolanaBroadcastError(error);
      const detail = error instanceof SolanaRpcError ? error.rpcMessage : undefined;
      switch (kind) {
        case "alreadyProcessed":
          return "sent";
        case "transient":
          return "unknown";
        case "blockhashNotFound":
          return { reason: "expired", checkChain: checkBlockhash };
        case "insufficientFundsForRent": {
          const isSender = getSolanaRentErrorAccountIndex(error) === 0;
          return { reason: isSender ? "senderBelowRent" : "recipientBelowRent", detail };
        }
        default:
          return { reason: kind, detail };
      }
    },
  });
  transfer.submittedSignature = signature;
  return signature;
}

/** Whether a kept transfer no longer blocks a new one: the chain has it, or never will. */
export const isSolanaTransferSettled = async (
  networkMode: NetworkMode,
  { signature, lastValidBlockHeight }: CachedSolanaTransfer,
): Promise<boolean> =>
  (await isKnown(networkMode, signature)) ||
  isSolanaTransactionExpired(networkMode, signature, lastValidBlockHeight);
