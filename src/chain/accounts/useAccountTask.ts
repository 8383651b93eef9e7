import { useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { getErrorTransKey } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { withApiState } from "@/base/query/useApiState";
import { toApiError } from "../node/toApiError";

/**
 * Something that makes an account or brings it into use, with its state for the screen. `start` does nothing while a
 * run is under way: two quick presses make one account. What a run is given holds phrases and keys, so the cache lets
 * go of it as soon as no screen shows it any more.
 */
export function useAccountTask<P, R>(task: (given: P) => Promise<R>) {
  const isRunning = useRef(false);
  const mutation = useMutation({
    mutationFn: async (given: P) => {
      try {
        return await task(given);
      } finally {
        isRunning.current = false;
      }
    },
    gcTime: 0,
  });
  const start = (given: P) => {
    if (isRunning.current) return;
    isRunning.current = true;
    mutation.mutate(given);
  };
  const { apiState, error, data } = withApiState(mutation);
  return { apiState, error, data, start, reset: mutation.reset };
}

/** Key of the words for a failure of such a run; none where the user has been told enough. */
export const failureKey = (error: unknown) =>
  getErrorTransKey(error instanceof HttpError ? toApiError(error) : error);
