// What a node on an EVM chain means when it refuses a transaction.
import { RpcResponseError } from "../jsonRpc";

/** The first pattern that a node's text matches tells what it means; any other text leaves the transfer open. */
const NODE_TEXTS = [
  [/already known|\bknown transaction|already imported|already exists/i, "sent"],
  [/nonce too low|replacement transaction/i, "nonceConflict"],
  [
    /intrinsic gas too low|less than block base fee|insufficient funds|exceeds gas limit|gas limit reached|fee cap|invalid signature|oversized data|max initcode size/i,
    "rejected",
  ],
] as const;

/** The node's own refusal, out of what the client library wraps around it. */
export function rpcErrorIn(error: unknown): RpcResponseError | undefined {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause instanceof RpcResponseError) return cause;
  }
  return undefined;
}

export const classifyNodeError = ({ message }: RpcResponseError) =>
  NODE_TEXTS.find(([pattern]) => pattern.test(message))?.[1];

/** The node has it from an earlier try. */
export function isAlreadyKnown(error: unknown): boolean {
  const rpcError = rpcErrorIn(error);
  return rpcError !== undefined && classifyNodeError(rpcError) === "sent";
}
