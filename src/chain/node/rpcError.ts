export type RpcError = { code?: unknown; message: string };

/** The error of a JSON-RPC answer. `"error": null` stands in good answers too. */
export function rpcErrorOf(body: unknown): RpcError | undefined {
  const error = (body as { error?: unknown } | null | undefined)?.error;
  if (typeof error !== "object" || error === null) return undefined;
  const { code, message } = error as { code?: unknown; message?: unknown };
  return { code, message: typeof message === "string" ? message : "" };
}
