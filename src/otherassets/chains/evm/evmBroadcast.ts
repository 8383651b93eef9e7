// The broadcast of a kept transfer on Ethereum, BNB Smart Chain or Vexa, through whatever client reaches the chain.
import { type Hash, type Hex, keccak256, parseTransaction, TransactionNotFoundError } from "viem";
import type { PublicClient } from "viem";
import { BroadcastError, deliverKept, type Verdict } from "../keptBroadcast";
import { classifyNodeError, rpcErrorIn } from "./evmNodeErrors";

/** How the wallet reaches one EVM chain. */
export type EvmAccess = {
  client: PublicClient;
  /** Another address that knows transactions, where there is one. */
  history?: PublicClient;
  /** The id of the chain that the client serves; rejects when it is not the configured one. */
  readChainId(): Promise<number>;
};

type EvmBroadcastReason = "nonceConflict" | "rejected" | "transient";

class EvmBroadcastError extends BroadcastError<EvmBroadcastReason> {
  constructor(
    reason: EvmBroadcastReason,
    dropSignedTransaction: boolean,
    detail?: string,
    /** The failure as the client told it. */
    override readonly cause?: unknown,
  ) {
    super("EVM", reason, dropSignedTransaction, detail);
  }
}

type FoundEvmTransaction = {
  /** Null while it waits. */
  blockNumber: bigint | null;
};

/** Nothing when the node says that it doesn't know the hash; rejects when it doesn't say. */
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

/** Ends when the node has the transfer, and rejects with an `EvmBroadcastError` in every other case. */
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
        // An answer that doesn't name it, from whatever stands before the node, is no sent transfer.
        if ((await client.sendRawTransaction({ serializedTransaction })) !== hash) {
          throw new Error("The node doesn't name the transfer that it was sent");
        }
      },
      classify(error): Verdict<Exclude<EvmBroadcastReason, "transient">> {
        cause = error;
        const rpcError = rpcErrorIn(error);
        if (!rpcError) return "open";
        const { message: detail } = rpcError;
        const kind = classifyNodeError(rpcError);
        if (kind === "sent") return kind;
        // A text that nobody has listed is a refusal as well, but proves nothing.
        return kind
          ? { reason: kind, detail }
          : { reason: "rejected", detail, checkChain: async () => "open" };
      },
      failure: (reason, drop, detail) => new EvmBroadcastError(reason, drop, detail, cause),
    },
  );
}
