// Broadcasts a kept transfer on Tron. The chain accepts the same bytes only once, and not at all after they expire.
import type { Types } from "tronweb";
import type { NetworkMode } from "@/base/config/networkModes";
import { BroadcastError, deliverKept, type Verdict } from "../keptBroadcast";
import { broadcastTronTransaction } from "./tronTransfers";

type RejectionReason = "expired" | "rejected";
type TronBroadcastReason = RejectionReason | "transient";

class TronBroadcastError extends BroadcastError<TronBroadcastReason> {
  constructor(reason: TronBroadcastReason, dropSignedTransaction: boolean, detail?: string) {
    super("Tron", reason, dropSignedTransaction, detail);
  }
}

/** These codes mean that the node gave up before checking the transfer, or after forwarding it. */
const CODES_WITHOUT_VERDICT = ["SERVER_BUSY", "NOT_ENOUGH_EFFECTIVE_CONNECTION", "OTHER_ERROR"];

/** Decodes the node's message, which is usually, but not always, in hex. */
function tronMessage(message: string | undefined): string | undefined {
  if (!message || message.length % 2 || !/^[0-9a-f]+$/i.test(message)) return message || undefined;
  const bytes = message.match(/../g)!.map((pair) => Number.parseInt(pair, 16));
  const text = new TextDecoder().decode(Uint8Array.from(bytes));
  return /[\x20-\x7e]/.test(text) ? text : message;
}

class TronRejectionError extends Error {
  constructor(
    readonly code: string | undefined,
    message: string,
  ) {
    super(message);
  }
}

/** Resolves once the node has the transfer, and rejects with a `TronBroadcastError` in every other case. */
export const broadcastKeptTronTransfer = async (
  networkMode: NetworkMode,
  { bytes, mayBeInFlight }: { bytes: string; mayBeInFlight: boolean },
): Promise<void> =>
  deliverKept<RejectionReason>(
    { mayBeInFlight },
    {
      send: async () => {
        const signed = JSON.parse(bytes) as Types.SignedTransaction;
        const { result, code, message } = await broadcastTronTransaction(networkMode, signed);
        if (result === true || code === "DUP_TRANSACTION_ERROR") return;
        throw new TronRejectionError(
          code,
          tronMessage(message) ?? code ?? "TRON broadcast rejected",
        );
      },
      classify(error): Verdict<RejectionReason> {
        if (!(error instanceof TronRejectionError)) return "unknown";
        const { code = "", message: detail } = error;
        if (CODES_WITHOUT_VERDICT.includes(code)) return "unknown";
        const isExpired = code === "TRANSACTION_EXPIRATION_ERROR" || /expired/i.test(detail);
        return { reason: isExpired ? "expired" : "rejected", detail };
      },
      failure: (...about) => new TronBroadcastError(...about),
    },
  );
