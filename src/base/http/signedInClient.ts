// Sends requests to services that users sign in to. It guarantees that calls rejected at the same time renew the tokens
// only once, and are each retried once; that only a rejected renewal signs the user out, never a lost connection; and
// that a late response can't affect a login that has started since.
import type { HttpClient, HttpOptions } from "./httpClient";
import { HttpError, type HttpResponse } from "./httpError";

type Login<Session extends object> = {
  /** The current login. Each change of its tokens must create a new object. */
  session: () => Session | undefined;
  /** The value of the `Authorization` header. */
  authorization: (session: Session) => string;
  /** Whether both belong to the same login, even if their tokens differ. */
  isSameLogin: (one: Session, other: Session) => boolean;
  /**
   * Fetches new tokens and stores them, but only if `session` is still the current login. If this fails, so do the
   * calls that wait for it.
   */
  renew: (session: Session) => Promise<void>;
  /**
   * Called when the service has rejected the renewal, which ends the login. Not called if `session` is no longer the
   * current one.
   */
  end: (session: Session) => void;
  /** Called when the service rejects a call even with new tokens. */
  onStillUnauthorized?: (session: Session) => void;
  /** Paths where a 401 doesn't mean that the tokens have expired, such as signing in. */
  isOpenToAll?: (path: string) => boolean;
};

const isUnauthorized = (error: unknown) => error instanceof HttpError && error.status === 401;

/** The service rejected the tokens themselves. Any other error may be temporary. */
const isTokenRejected = (error: unknown) =>
  error instanceof HttpError && [400, 401, 403].includes(error.status ?? 0);

export function signedInClient<Session extends object>(
  client: HttpClient,
  login: Login<Session>,
): HttpClient {
  const renewals = new WeakMap<Session, Promise<boolean>>();

  /** Resolves to false if the login is over. */
  const renewOnce = (session: Session): Promise<boolean> => {
    const running = renewals.get(session);
    if (running) return running;
    const renewal = login
      .renew(session)
      .then(() => true)
      .catch((error: unknown) => {
        if (!isTokenRejected(error)) throw error;
        if (login.session() === session) login.end(session);
        return false;
      })
      .finally(() => renewals.delete(session));
    renewals.set(session, renewal);
    return renewal;
  };

  /** The current session, if it's the same login with tokens other than the rejected ones. */
  const newerThan = (rejected: Session): Session | undefined => {
    const now = login.session();
    const isNewer =
      now &&
      login.isSameLogin(rejected, now) &&
      login.authorization(now) !== login.authorization(rejected);
    return isNewer ? now : undefined;
  };

  const send = async (
    path: string,
    options: HttpOptions | undefined,
    run: (options: HttpOptions) => Promise<HttpResponse>,
  ): Promise<HttpResponse> => {
    const runAs = (session: Session | undefined) =>
      run({
        ...options,
        headers: {
          ...options?.headers,
          ...(session && { Authorization: login.authorization(session) }),
        },
      });
    const session = login.session();
    try {
      return await runAs(session);
    } catch (error) {
      if (!session || !isUnauthorized(error) || login.isOpenToAll?.(path)) throw error;
      if (login.session() === session) await renewOnce(session);
      const renewed = newerThan(session);
      if (!renewed) throw error;
      try {
        return await runAs(renewed);
      } catch (again) {
        if (isUnauthorized(again)) login.onStillUnauthorized?.(renewed);
        throw again;
      }
    }
  };

  return {
    baseURL: client.baseURL,
    get: (path, options) => send(path, options, (all) => client.get(path, all)),
    delete: (path, options) => send(path, options, (all) => client.delete(path, all)),
    post: (path, data, options) => send(path, options, (all) => client.post(path, data, all)),
    put: (path, data, options) => send(path, options, (all) => client.put(path, data, all)),
    patch: (path, data, options) => send(path, options, (all) => client.patch(path, data, all)),
  };
}
