// How the screens of the card read the service.
import { useQuery, type UseQueryOptions } from "@tanstack/react-query";
import { HttpError } from "@/base/http/httpError";
import { queryClient } from "@/base/query/queryClient";

/** The beginning of all keys; a new sign-in drops everything below it. */
export const BREL_CARD = "brelCard";
export const CARD_POLL_MS = 30_000;
/** While something is under way that the user waits for. */
export const CARD_FAST_POLL_MS = 10_000;

type CardQuery<T> = {
  /** Without the beginning that all share. */
  key: readonly unknown[];
  read: () => Promise<T>;
  enabled?: boolean;
  /** Its screen is in front: only then it is asked again by itself. */
  isActive?: boolean;
  /** In ms; it can depend on the last answer. */
  every?: number | ((answer: T | undefined) => number | undefined);
  /** Whether the answer for this earlier key stays until there is one for the new key. */
  keepsLast?: (key: readonly unknown[]) => boolean;
} & Pick<UseQueryOptions<T>, "retry" | "staleTime" | "refetchInterval">;

/** Without a connection the cache would only wait, and the screen with it, in place of saying so. */
export const FAIL_WHEN_OFFLINE = { networkMode: "always", refetchOnReconnect: true } as const;

export function useBrelQuery<T>({
  key,
  read,
  isActive = true,
  every,
  keepsLast,
  ...options
}: CardQuery<T>) {
  return useQuery({
    queryKey: [BREL_CARD, ...key],
    queryFn: read,
    refetchInterval: ({ state }) =>
      (isActive && (typeof every === "function" ? every(state.data) : every)) || false,
    refetchOnWindowFocus: isActive,
    placeholderData: (last, query) => (query && keepsLast?.(query.queryKey) ? last : undefined),
    ...FAIL_WHEN_OFFLINE,
    ...options,
  });
}

/** Asks again for all of the card's answers whose keys begin so. */
export const refreshBrel = (...key: readonly unknown[]): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [BREL_CARD, ...key] });

export const isSignedOut = (error: unknown): boolean =>
  error instanceof HttpError && error.status === 401;

/** Twice more, but not when nobody is signed in. */
export const retryUnlessSignedOut = (failures: number, error: unknown): boolean =>
  failures < 2 && !isSignedOut(error);
