import { ApiFailure } from "@/base/failures/apiFailure";
import { HttpFailure } from "@/base/http/httpFailure";
import { rpcErrorOf } from "@/base/http/rpcError";

/**
 * Whether a failed payment from a legacy account may have been made all the same. It was not when the node
 * refused it, or when the request never left.
 */
export function isTransferOpen(failure: unknown): boolean {
  const end = failure instanceof ApiFailure ? failure.cause : failure;
  if (!(end instanceof HttpFailure)) return false;
  const { status } = end;
  const isRefused = status !== undefined && status >= 400 && status < 500 && status !== 408;
  return !isRefused && !rpcErrorOf(end.response?.data);
}
