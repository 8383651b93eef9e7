import { fieldsOf } from "@/base/answers/fieldsOf";
import type { HttpClient, HttpOptions } from "@/base/http/httpClient";
import { HttpFailure } from "@/base/http/httpFailure";
import { rpcErrorOf } from "@/base/http/rpcError";

/** The node understood the call and refused it. Anything else that goes wrong is an `HttpFailure`. */
export class RpcRefusal extends Error {
  override readonly name = "RpcRefusal";

  constructor(
    readonly code: number,
    message: string,
    readonly data?: unknown,
    /** HTTP status of the answer; some nodes refuse with one other than 200. */
    readonly status = 200,
  ) {
    super(message);
  }
}

function refusalOf(body: unknown, status?: number): RpcRefusal | undefined {
  const error = rpcErrorOf(body);
  if (!error) return undefined;
  const { code, message, data } = error;
  return new RpcRefusal(Number.isInteger(code) ? (code as number) : 0, message, data, status);
}

/** Calls the node at the client's base address itself. The result is unchecked, and undefined when it is missing. */
export async function callRpc(
  client: HttpClient,
  method: string,
  params: unknown,
  options?: HttpOptions,
): Promise<unknown> {
  let body: unknown;
  try {
    ({ data: body } = await client.post("", { jsonrpc: "2.0", id: 1, method, params }, options));
  } catch (failure) {
    const response = failure instanceof HttpFailure ? failure.response : undefined;
    throw refusalOf(response?.data, response?.status) ?? failure;
  }
  const refusal = refusalOf(body);
  if (refusal) throw refusal;
  if (typeof body !== "object" || body === null) throw new Error("The node's answer can't be read");
  return fieldsOf(body).result;
}
