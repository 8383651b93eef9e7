import { ApiFailure } from "@/base/failures/apiFailure";
import { HttpFailure, type HttpAnswer } from "@/base/http/httpFailure";
import { rpcErrorOf } from "@/base/http/rpcError";
import { TASK_EXECUTION_METHODS } from "./methods";

export const isTaskExecution = (method: string | undefined): boolean =>
  method !== undefined && TASK_EXECUTION_METHODS.includes(method);

/** A JSON-RPC error in an answer of status 200 is a refusal like any other. */
export function refusalIn(answer: HttpAnswer): HttpFailure | undefined {
  const error = rpcErrorOf(answer.data);
  return error && new HttpFailure("ERR_BAD_STATUS", "Refused by the node", answer);
}

/**
 * A failure of the single-account and public interfaces as screens take it. Of a request that changes
 * something it hands on the service's own words. `cause` is how the request ended, if one was sent.
 */
export function toApiFailure(failure: unknown, method?: string): ApiFailure {
  if (!(failure instanceof HttpFailure) || failure.code === "ERR_UNSENT") {
    return new ApiFailure("INTERNAL_ERROR", failure);
  }
  if (failure.code === "ERR_NETWORK") return new ApiFailure("NETWORK_ERROR", failure, failure);
  const body = failure.response?.data;
  const isTask = isTaskExecution(method);
  switch (failure.status) {
    case 200:
      return new ApiFailure(isTask ? "JSON_RPC_ERROR" : "INTERNAL_ERROR", body, failure);
    case 400:
    case 500:
      if (!isTask) return new ApiFailure("INTERNAL_ERROR", failure, failure);
      return new ApiFailure(
        failure.status === 400 ? "BAD_REQUEST_ERROR" : "JSON_RPC_ERROR",
        body,
        failure,
      );
    default:
      return new ApiFailure(isTask ? "UNKNOWN_ERROR" : "SERVER_ERROR", body, failure);
  }
}
