// A signed transfer of SOL is paid at most once: the same bytes can be sent again and again, since the chain
// takes a signature only once, and after a known height it takes them no more.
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

/** A signed transfer as its sender keeps it until it settles. The broadcast changes the last two members. */
export type CachedSolanaTransfer = {
  signature: string;
  /** The whole transaction in base64. */
  serialized: string;
  lastValidBlockHeight: number;
  /** Set once the chain has it. */
  submittedSignature: string | null;
  /** An earlier try may have reached the node. */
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

/** The first pattern that matches tells what a refusal means. */
const NODE_TEXTS: readonly (readonly [RegExp, SolanaSendFailure])[] = [
  [/AlreadyProcessed|already been processed/i, "alreadyProcessed"],
  [/BlockhashNotFound|Blockhash not found/i, "blockhashNotFound"],
  [/InsufficientFundsForRent/i, "insufficientFundsForRent"],
  // The system program's own code 1: the sender holds less than the amount.
  [/InsufficientFundsForFee|AccountNotFound|"Custom":1(?!\w)/i, "insufficientFunds"],
];
/** Invalid request, unknown method, invalid parameters, wrong signature. */
const REJECTING_CODES = [-32600, -32601, -32602, -32003];

/** Only the node's own refusal means anything; all else leaves open whether the transfer has arrived. */
export function classifySolanaBroadcastError(error: unknown): SolanaSendFailure {
  if (!(error instanceof SolanaRpcError) || error.code === undefined) return "transient";
  const { txError, rpcMessage = "", code } = error;
  const errorText = `${typeof txError === "string" ? txError : JSON.stringify(txError)} ${rpcMessage}`;
  const known = NODE_TEXTS.find(([pattern]) => pattern.test(errorText));
  if (known) return known[1];
  return txError !== undefined || REJECTING_CODES.includes(code) ? "rejected" : "transient";
}

/** Which account of the message would be left with too little; 0 is the sender. */
export function getSolanaRentErrorAccountIndex(error: unknown): number | undefined {
  const { txError } = error instanceof SolanaRpcError ? error : {};
  const { InsufficientFundsForRent: rent } = fieldsOf(txError);
  const { account_index: index } = fieldsOf(rent);
  return typeof index === "number" ? index : undefined;
}

/** A plain node forgets what is some days old; whoever then hears that a transfer never arrived pays it again. */
async function isKnown(networkMode: NetworkMode, signature: string): Promise<boolean> {
  if ((await getSolanaSignatureStatus(networkMode, signature)) !== null) return true;
  if (!getSolanaRpcUrl(networkMode, "history")) return false;
  const options = { endpoint: "history" } as const;
  return (await getSolanaSignatureStatus(networkMode, signature, options)) !== null;
}

/** Whether no block can take it any more. */
export async function isSolanaTransactionExpired(
  networkMode: NetworkMode,
  signature: string,
  lastValidBlockHeight: number,
): Promise<boolean> {
  // The height first: asked the other way round, the last block that could take it might come in between.
  const height = await getSolanaFinalizedBlockHeight(networkMode);
  return height > lastValidBlockHeight && !(await isKnown(networkMode, signature));
}

/** Gives the signature once the chain has the transfer; rejects only with a `SolanaBroadcastError`. */
export async function broadcastCachedSolanaTransfer(
  networkMode: NetworkMode,
  transfer: CachedSolanaTransfer,
): Promise<string> {
  if (transfer.submittedSignature) return transfer.submittedSignature;
  const { signature, serialized, lastValidBlockHeight } = transfer;

  const checkBlockhash = async (): Promise<RejectedTransferStatus> => {
    if (await isKnown(networkMode, signature)) return "sent";
    const isOver = await isSolanaTransactionExpired(networkMode, signature, lastValidBlockHeight);
    return isOver ? "dead" : "open";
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
          return "open";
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

/** Whether a kept transfer no longer stands in the way of a new one: the chain has it, or never will. */
export const isSolanaTransferSettled = async (
  networkMode: NetworkMode,
  { signature, lastValidBlockHeight }: CachedSolanaTransfer,
): Promise<boolean> =>
  (await isKnown(networkMode, signature)) ||
  isSolanaTransactionExpired(networkMode, signature, lastValidBlockHeight);
