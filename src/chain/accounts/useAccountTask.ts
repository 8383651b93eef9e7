import { useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { getErrorTransKey } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { withApiState } from "@/base/query/useApiState";
import { toApiError } from "../node/toApiError";

/**
 * Runs a task that creates or activates an account, and returns its state for the screen. `start` does nothing while
 * the task is running, so that pressing twice doesn't create two accounts. The task can hold phrases and keys, so the
 * cache drops it as soon as no screen uses it anymore.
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

/** The text key that explains why such a task failed. Undefined if the screen's own message is enough. */
export const failureKey = (error: unknown) =>
  getErrorTransKey(error instanceof HttpError ? toApiError(error) : error);
