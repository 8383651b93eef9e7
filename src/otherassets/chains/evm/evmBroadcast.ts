// Broadcasts a kept transfer on Ethereum, BNB Smart Chain, or Vexa, through any client that reaches the chain.
import { type Hash, type Hex, keccak256, parseTransaction, TransactionNotFoundError } from "viem";
import type { PublicClient } from "viem";
import { BroadcastError, deliverKept, type Verdict } from "../keptBroadcast";
import { classifyNodeError, rpcErrorIn } from "./evmNodeErrors";

/** How the wallet reaches one EVM chain. */
export type EvmAccess = {
  client: PublicClient;
  /** A second endpoint for looking up transactions, if there is one. */
  history?: PublicClient;
  /** Resolves to the ID of the chain that the client serves. Rejects if it isn't the configured one. */
  readChainId(): Promise<number>;
};

type EvmBroadcastReason = "nonceConflict" | "rejected" | "transient";

class EvmBroadcastError extends BroadcastError<EvmBroadcastReason> {
  constructor(
    reason: EvmBroadcastReason,
    dropSignedTransaction: boolean,
    detail?: string,
    /** The original error from the client. */
    override readonly cause?: unknown,
  ) {
    super("EVM", reason, dropSignedTransaction, detail);
  }
}

type FoundEvmTransaction = {
  /** Null while it's pending. */
  blockNumber: bigint | null;
};

/** Undefined if the node says that it doesn't know the hash. Rejects on any other error. */
export async function findEvmTransaction(
  client: PublicClient,
  hash: string,
): Promise<FoundEvmTransaction | undefined> {
  try {
    return await client.getTransaction({ hash: hash as Hash });
  } catch (error) {
    if (error instanceof TransactionNotFoundError) return undefined;
    throw error;
  }
}

/** Resolves once the node has the transfer, and rejects with an `EvmBroadcastError` in every other case. */
export async function broadcastKeptEvmTransfer(
  { client, readChainId }: EvmAccess,
  { bytes, mayBeInFlight }: { bytes: string; mayBeInFlight: boolean },
): Promise<void> {
  const serializedTransaction = bytes as Hex;
  const hash = keccak256(serializedTransaction);
  let cause: unknown;
  await deliverKept<Exclude<EvmBroadcastReason, "transient">>(
    { mayBeInFlight },
    {
      isKnown: async () => (await findEvmTransaction(client, hash)) !== undefined,
      send: async () => {
        if (parseTransaction(serializedTransaction).chainId !== (await readChainId())) {
          throw new Error("UNSUPPORTED_CHAIN");
        }
        // A response without the transfer's hash, say from a proxy in front of the node, must not count as a sent
        // transfer.
        if ((await client.sendRawTransaction({ serializedTransaction })) !== hash) {
          throw new Error("The node didn't respond with the transfer's hash");
        }
      },
      classify(error): Verdict<Exclude<EvmBroadcastReason, "transient">> {
        cause = error;
        const rpcError = rpcErrorIn(error);
        if (!rpcError) return "unknown";
        const { message: detail } = rpcError;
        const kind = classifyNodeError(rpcError);
        if (kind === "sent") return kind;
        // An unknown message is also a rejection, but doesn't prove that the transfer can never go through.
        return kind
          ? { reason: kind, detail }
          : { reason: "rejected", detail, checkChain: async () => "unknown" };
      },
      failure: (reason, drop, detail) => new EvmBroadcastError(reason, drop, detail, cause),
    },
  );
}
