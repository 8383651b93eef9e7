// The relay that brings signed approvals and requests to Tron. It wraps each answer, refusals too, and gives them all
// a good HTTP status.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { readAnswer } from "@/base/answers/readAnswer";
import { filledText, record, text, type ReadBy } from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import type { HttpClient } from "@/base/http/httpClient";
import type { HttpAnswer } from "@/base/http/httpFailure";
import { createErrorLogger } from "@/base/http/warnedAs";
import { createTronGaslessClient } from "../../endpoints/serviceClients";
import type { SignedTronApprove, SignedTronForwardRequest } from "./tronRecords";

const tronGaslessStatusRecord = record({ status: text }, { error: text, txId: text });
/** `txId`: the transaction that carried a transfer out. */
export type TronGaslessStatusRecord = ReadBy<typeof tronGaslessStatusRecord>;

export const isTronGaslessIncluded = (status: string): boolean =>
  status === "included" || status === "confirmed";

export const isTronGaslessFailed = (status: string): boolean =>
  status === "rejected" || status === "failed" || status === "expired";

export class TronGaslessApiError extends Error {
  override readonly name = "TronGaslessApiError";

  constructor(
    readonly code: number,
    message: string,
    readonly reason?: string,
    /** The relay has said no; else its answer was no answer. */
    readonly isRefusal = true,
  ) {
    super(message);
  }
}

function unwrap(answer: unknown): unknown {
  const { code, data, message } = fieldsOf(answer);
  if (code !== 0) {
    const { reason } = fieldsOf(data);
    const words = typeof message === "string" ? message : "";
    // Something else may have answered in the relay's place.
    const isRefusal = typeof code === "number";
    throw new TronGaslessApiError(code as number, words, reason as string | undefined, isRefusal);
  }
  if (data == null) throw new TronGaslessApiError(500, "Missing response data", undefined, false);
  return data;
}

const warned = createErrorLogger("tron-gasless:api");

const call = (
  operation: string,
  networkMode: NetworkMode,
  ask: (client: HttpClient) => Promise<HttpAnswer>,
): Promise<unknown> =>
  warned(operation, (async () => unwrap((await ask(createTronGaslessClient(networkMode))).data))());

export const submitTronGaslessApprove = async (
  networkMode: NetworkMode,
  approve: SignedTronApprove,
): Promise<{ txId: string }> => {
  const data = await call("POST /approve", networkMode, (to) => to.post("/approve", approve));
  return readAnswer(record({ txId: filledText }), data);
};

export const getTronGaslessApproveStatus = async (
  networkMode: NetworkMode,
  txId: string,
): Promise<TronGaslessStatusRecord> => {
  const path = `/approve/${encodeURIComponent(txId)}`;
  const data = await call("GET /approve/:txId", networkMode, (from) => from.get(path));
  return readAnswer(tronGaslessStatusRecord, data);
};

/** The same request again is the same transfer. */
export const submitTronGaslessForward = async (
  networkMode: NetworkMode,
  forward: SignedTronForwardRequest,
): Promise<{ id: string }> => {
  const data = await call("POST /forward", networkMode, (to) => to.post("/forward", forward));
  return readAnswer(record({ id: filledText }), data);
};

export const getTronGaslessForwardStatus = async (
  networkMode: NetworkMode,
  id: string,
): Promise<TronGaslessStatusRecord> => {
  const path = `/forward/${encodeURIComponent(id)}`;
  const data = await call("GET /forward/:id", networkMode, (from) => from.get(path));
  return readAnswer(tronGaslessStatusRecord, data);
};
