import { fieldsOf } from "@/base/validation/fieldsOf";
import type { HttpClient, HttpOptions } from "@/base/http/httpClient";
import { HttpError } from "@/base/http/httpError";
import { rpcErrorOf } from "@/base/http/rpcError";

/** The node understood the call and rejected it. If the request itself fails, there's an `HttpError` instead. */
export class RpcResponseError extends Error {
  override readonly name = "RpcResponseError";

  constructor(
    readonly code: number,
    message: string,
    readonly data?: unknown,
    /** HTTP status of the response. Some nodes send errors with a status other than 200. */
    readonly status = 200,
  ) {
    super(message);
  }
}

function parseRpcError(body: unknown, status?: number): RpcResponseError | undefined {
  const error = rpcErrorOf(body);
  if (!error) return undefined;
  const { code, message, data } = error;
  return new RpcResponseError(Number.isInteger(code) ? (code as number) : 0, message, data, status);
}

/** Posts the call to the client's base URL. The result isn't validated, and undefined if it's missing. */
export async function callRpc(
  client: HttpClient,
  method: string,
  params: unknown,
  options?: HttpOptions,
): Promise<unknown> {
  let body: unknown;
  try {
    ({ data: body } = await client.post("", { jsonrpc: "2.0", id: 1, method, params }, options));
  } catch (error) {
    const response = error instanceof HttpError ? error.response : undefined;
    throw parseRpcError(response?.data, response?.status) ?? error;
  }
  const rpcError = parseRpcError(body);
  if (rpcError) throw rpcError;
  if (typeof body !== "object" || body === null)
    throw new Error("The node's response can't be read");
  return fieldsOf(body).result;
}
