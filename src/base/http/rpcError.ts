import { fieldsOf } from "../validation/fieldsOf";

export type RpcError = { code?: unknown; message: string; data?: unknown };

/** The error in a JSON-RPC response. Successful responses may contain `"error": null`. */
export function rpcErrorOf(body: unknown): RpcError | undefined {
  const { error } = fieldsOf(body);
  if (typeof error !== "object" || error === null) return undefined;
  const { code, message, data } = fieldsOf(error);
  return { code, message: typeof message === "string" ? message : "", data };
}
