import { useSyncExternalStore } from "react";
import { reachability } from "@/platform/reachability";
import { ApiError } from "../errors/apiError";
import { getTaskExecutionState, TaskExecutionState } from "../errors/taskExecutionState";

type ErrorState = { isError: true; error: ApiError; apiState: typeof TaskExecutionState.ERROR };

const errorState = (error: ApiError): ErrorState => ({
  isError: true,
  error,
  apiState: TaskExecutionState.ERROR,
});

const OFFLINE = errorState(new ApiError("NETWORK_ERROR"));

/** The state of every request while the device knows that it has no connection; else nothing. */
export const useConnectError = (): ErrorState | undefined =>
  useSyncExternalStore(reachability.onChange, reachability.isConnected) === false
    ? OFFLINE
    : undefined;

type LoadState = { isError: boolean; data?: unknown; errorUpdateCount: number };

/** While a first answer is asked for again, every few seconds, the cache itself no longer calls it failed. */
export const hasFailed = ({ isError, data, errorUpdateCount }: LoadState): boolean =>
  isError || (data === undefined && errorUpdateCount > 0);

type FetchingState = LoadState & { fetchStatus: string };

/**
 * There is no answer, and the last try has failed or waits for a connection. That stays so until an answer is there:
 * asking again is no reason to keep the user.
 */
export const isUnavailable = (query: FetchingState): boolean =>
  query.data === undefined && (hasFailed(query) || query.fetchStatus === "paused");

/** Nobody has answered yet, and it is asked for the first time: later tries change nothing in view. */
export const isFirstLoad = (query: FetchingState): boolean =>
  query.data === undefined && query.fetchStatus === "fetching" && !hasFailed(query);

/** An answer is being renewed, or awaited for the first time: not that it is asked for again after a failure. */
export const isUpdating = (query: { isFetching: boolean } & LoadState): boolean =>
  query.isFetching && !hasFailed(query);

type Flags = { isError: boolean; isSuccess: boolean; isIdle?: boolean };

type WithApiState<S> = Omit<S, "isError" | "error"> & {
  isError: boolean;
  error: unknown;
  apiState: TaskExecutionState;
};

/**
 * A request's state with `apiState`, and with whatever is laid over it. It reads through to the query, which
 * redraws a screen only for the members that the screen reads: take members out by name, never spread it.
 */
export function withApiState<S extends Flags>(state: S, override?: ErrorState): WithApiState<S> {
  const view = Object.create(state, {
    apiState: { get: () => getTaskExecutionState(state) },
  }) as WithApiState<S>;
  return override ? Object.create(view, Object.getOwnPropertyDescriptors(override)) : view;
}

/** The same, with a missing connection laid over it. `ownError` is what the answer itself gave away. */
export const useApiState = <S extends Flags>(state: S, ownError?: ApiError): WithApiState<S> =>
  withApiState(state, useConnectError() ?? (ownError && errorState(ownError)));
