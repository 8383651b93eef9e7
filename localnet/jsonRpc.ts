// JSON-RPC 2.0, for the services that use it.
import { prettifyError, z } from "zod";
import { ERROR_CODES, ChainError } from "./mainChain/chainError";
import { type Call, Reply } from "./service";

export type Method = (params: unknown) => unknown;

/** An error from another chain's node, with that node's own code. */
export class RpcError extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly data?: unknown,
  ) {
    super(message);
  }
}

const requestSchema = z.object({ jsonrpc: z.literal("2.0"), id: z.unknown(), method: z.string() });

/** A method whose parameters are validated before it runs. */
export const method =
  <Params extends z.ZodType>(
    params: Params,
    answer: (params: z.output<Params>) => unknown,
  ): Method =>
  (given) =>
    answer(params.parse(given));

function rpcErrorOf(error: unknown): Pick<RpcError, "code" | "message" | "data"> | undefined {
  if (error instanceof RpcError) {
    return { code: error.code, message: error.message, data: error.data };
  }
  if (error instanceof ChainError) return { code: error.code, message: error.message };
  if (error instanceof z.ZodError)
    return { code: ERROR_CODES.invalid, message: prettifyError(error) };
  return undefined;
}

/** If a method returns nothing, the response has no `result`. `statusOf` chooses the HTTP status of errors. */
export function answerRpc(
  { body }: Call,
  methods: Record<string, Method>,
  statusOf: (code: number) => number = () => 200,
): Reply {
  const request = requestSchema.safeParse(body);
  if (!request.success) return new Reply(400, { error: prettifyError(request.error) });
  const { id, method: name } = request.data;
  try {
    if (!Object.hasOwn(methods, name)) {
      throw new ChainError("unknownMethod", `There is no method "${name}".`);
    }
    const result = methods[name]!((body as { params?: unknown }).params);
    return new Reply(200, { jsonrpc: "2.0", id, result });
  } catch (error) {
    const rpcError = rpcErrorOf(error);
    if (!rpcError) throw error;
    return new Reply(statusOf(rpcError.code), { jsonrpc: "2.0", id, error: rpcError });
  }
}
