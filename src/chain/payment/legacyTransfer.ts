import { ApiError } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { rpcErrorOf } from "@/base/http/rpcError";

/**
 * Whether a failed payment from a legacy account may have gone through anyway. It didn't if the node rejected it, or if
 * the request was never sent.
 */
export function isLegacyOutcomeUnknown(error: unknown): boolean {
  const cause = error instanceof ApiError ? error.cause : error;
  if (!(cause instanceof HttpError)) return false;
  const { status } = cause;
  const isRejected = status !== undefined && status >= 400 && status < 500 && status !== 408;
  return !isRejected && !rpcErrorOf(cause.response?.data);
}
