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

/** The state of every request while the device has no connection. Otherwise undefined. */
export const useConnectError = (): ErrorState | undefined =>
  useSyncExternalStore(reachability.onChange, reachability.isConnected) === false
    ? OFFLINE
    : undefined;

type LoadState = { isError: boolean; data?: unknown; errorUpdateCount: number };

/**
 * Whether a query has failed. While it's refetched without ever having had data, the library itself no longer reports
 * an error.
 */
export const hasFailed = ({ isError, data, errorUpdateCount }: LoadState): boolean =>
  isError || (data === undefined && errorUpdateCount > 0);

type FetchingState = LoadState & { fetchStatus: string };

/**
 * There's no data, and the last attempt failed or is waiting for a connection. This stays true during retries, so that
 * the user doesn't have to wait for them.
 */
export const isUnavailable = (query: FetchingState): boolean =>
  query.data === undefined && (hasFailed(query) || query.fetchStatus === "paused");

/** The first attempt to load any data is in progress. Retries don't count, so that they don't change the screen. */
export const isFirstLoad = (query: FetchingState): boolean =>
  query.data === undefined && query.fetchStatus === "fetching" && !hasFailed(query);

/** Data is being refreshed, or loaded for the first time. Retries after a failure don't count. */
export const isUpdating = (query: { isFetching: boolean } & LoadState): boolean =>
  query.isFetching && !hasFailed(query);

type Flags = { isError: boolean; isSuccess: boolean; isIdle?: boolean };

type WithApiState<S> = Omit<S, "isError" | "error"> & {
  isError: boolean;
  error: unknown;
  apiState: TaskExecutionState;
};

/**
 * Adds `apiState` to a request's state, and replaces the fields given in `override`. All other fields are inherited
 * from the query, which rerenders a screen only if a field that the screen reads has changed. So read the fields by
 * name: a spread would leave out the inherited ones.
 */
export function withApiState<S extends Flags>(state: S, override?: ErrorState): WithApiState<S> {
  const view = Object.create(state, {
    apiState: { get: () => getTaskExecutionState(state) },
  }) as WithApiState<S>;
  return override ? Object.create(view, Object.getOwnPropertyDescriptors(override)) : view;
}

/**
 * Like `withApiState`, but a missing connection overrides the state. `ownError` is an error found in the response
 * itself.
 */
export const useApiState = <S extends Flags>(state: S, ownError?: ApiError): WithApiState<S> =>
  withApiState(state, useConnectError() ?? (ownError && errorState(ownError)));
