import { ApiError } from "@/base/errors/apiError";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { rpcErrorOf } from "@/base/http/rpcError";
import { TASK_EXECUTION_METHODS } from "./methods";

export const isTaskExecution = (method: string | undefined): boolean =>
  method !== undefined && TASK_EXECUTION_METHODS.includes(method);

/** A JSON-RPC error means that the request failed, even if the response has status 200. */
export function errorInResponse(answer: HttpResponse): HttpError | undefined {
  const error = rpcErrorOf(answer.data);
  return error && new HttpError("ERR_BAD_STATUS", "Refused by the node", answer);
}

/**
 * Converts an error of the single-account or public interface into one that screens can show. If the request was meant
 * to change something, the result includes the service's response, whose message the user may see. `cause` is the
 * original error, if a request was sent.
 */
export function toApiError(error: unknown, method?: string): ApiError {
  if (!(error instanceof HttpError) || error.code === "ERR_UNSENT") {
    return new ApiError("INTERNAL_ERROR", error);
  }
  if (error.code === "ERR_NETWORK") return new ApiError("NETWORK_ERROR", error, error);
  const body = error.response?.data;
  const changesSomething = isTaskExecution(method);
  switch (error.status) {
    case 200:
      return new ApiError(changesSomething ? "JSON_RPC_ERROR" : "INTERNAL_ERROR", body, error);
    case 400:
    case 500:
      if (!changesSomething) return new ApiError("INTERNAL_ERROR", error, error);
      return new ApiError(
        error.status === 400 ? "BAD_REQUEST_ERROR" : "JSON_RPC_ERROR",
        body,
        error,
      );
    default:
      return new ApiError(changesSomething ? "UNKNOWN_ERROR" : "SERVER_ERROR", body, error);
  }
}
