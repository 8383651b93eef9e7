// The relay that broadcasts signed approvals and requests on Tron. It wraps every response in an object with a code,
// and even its rejections have a successful HTTP status.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { parseResponse } from "@/base/validation/parseResponse";
import { nonEmptyText, record, text, type Infer } from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpClient } from "@/base/http/httpClient";
import type { HttpResponse } from "@/base/http/httpError";
import { createErrorLogger } from "@/base/http/createErrorLogger";
import { createTronGaslessClient } from "../../endpoints/serviceClients";
import type { SignedTronApprove, SignedTronForwardRequest } from "./tronRecords";

const tronGaslessStatusSchema = record({ status: text }, { error: text, txId: text });
/** `txId` is the transaction that carried out a transfer. */
export type TronGaslessStatusRecord = Infer<typeof tronGaslessStatusSchema>;

export const isTronGaslessIncluded = (status: string): boolean =>
  status === "included" || status === "confirmed";

export const isTronGaslessFailed = (status: string): boolean =>
  status === "rejected" || status === "failed" || status === "expired";

/** The relay's error code while it's still working on another request from this sender. */
export const TRON_BUSY = 10_003;

export class TronGaslessApiError extends Error {
  override readonly name = "TronGaslessApiError";

  constructor(
    readonly code: number,
    message: string,
    readonly reason?: string,
    /** Whether the relay rejected the request. False if its response was invalid. */
    readonly isRejection = true,
  ) {
    super(message);
  }
}

function unwrap(answer: unknown): unknown {
  const { code, data, message } = fieldsOf(answer);
  if (code !== 0) {
    const { reason } = fieldsOf(data);
    const text = typeof message === "string" ? message : "";
    // Without a numeric code, something other than the relay may have responded.
    const isRejection = typeof code === "number";
    throw new TronGaslessApiError(code as number, text, reason as string | undefined, isRejection);
  }
  if (data == null) throw new TronGaslessApiError(500, "Missing response data", undefined, false);
  return data;
}

const withErrorLog = createErrorLogger("tron-gasless:api");

const call = (
  operation: string,
  networkMode: NetworkMode,
  send: (client: HttpClient) => Promise<HttpResponse>,
): Promise<unknown> =>
  withErrorLog(
    operation,
    (async () => unwrap((await send(createTronGaslessClient(networkMode))).data))(),
  );

export const submitTronGaslessApprove = async (
  networkMode: NetworkMode,
  approve: SignedTronApprove,
): Promise<{ txId: string }> => {
  const data = await call("POST /approve", networkMode, (to) => to.post("/approve", approve));
  return parseResponse(record({ txId: nonEmptyText }), data);
};

export const getTronGaslessApproveStatus = async (
  networkMode: NetworkMode,
  txId: string,
): Promise<TronGaslessStatusRecord> => {
  const path = `/approve/${encodeURIComponent(txId)}`;
  const data = await call("GET /approve/:txId", networkMode, (from) => from.get(path));
  return parseResponse(tronGaslessStatusSchema, data);
};

/** Posting the same request again doesn't create a second transfer. */
export const submitTronGaslessForward = async (
  networkMode: NetworkMode,
  forward: SignedTronForwardRequest,
): Promise<{ id: string }> => {
  const data = await call("POST /forward", networkMode, (to) => to.post("/forward", forward));
  return parseResponse(record({ id: nonEmptyText }), data);
};

export const getTronGaslessForwardStatus = async (
  networkMode: NetworkMode,
  id: string,
): Promise<TronGaslessStatusRecord> => {
  const path = `/forward/${encodeURIComponent(id)}`;
  const data = await call("GET /forward/:id", networkMode, (from) => from.get(path));
  return parseResponse(tronGaslessStatusSchema, data);
};
