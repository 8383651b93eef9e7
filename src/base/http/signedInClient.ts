// The way to services that a user signs in to. It promises: calls that are refused together cause one renewal of the
// tokens and are each sent once more; only a refusal of the renewal signs the user out, never a lost connection; and
// nothing that comes late touches a login that has begun since.
import type { HttpClient, HttpOptions } from "./httpClient";
import { HttpError, type HttpResponse } from "./httpError";

type Login<Session extends object> = {
  /** Who is signed in now. Each change of the tokens gives another object. */
  session: () => Session | undefined;
  /** What the service wants in the `Authorization` header. */
  authorization: (session: Session) => string;
  /** Whether both belong to the same login, however new their tokens are. */
  isSameLogin: (one: Session, other: Session) => boolean;
  /**
   * Fetches new tokens and stores them, but only while `session` is still the one that is signed in. Its failure is
   * that of the waiting calls.
   */
  renew: (session: Session) => Promise<void>;
  /** The service has refused the renewal: the login is over. Called only while `session` still stands. */
  end: (session: Session) => void;
  /** A call that the service refused with new tokens, too. */
  refusedAgain?: (session: Session) => void;
  /** Signing in and the like have their own 401. */
  isOpenToAll?: (path: string) => boolean;
};

const isUnauthorized = (failure: unknown) => failure instanceof HttpError && failure.status === 401;

/** The tokens themselves were no good. Anything else may pass. */
const isTokenRejected = (failure: unknown) =>
  failure instanceof HttpError && [400, 401, 403].includes(failure.status ?? 0);

export function signedInClient<Session extends object>(
  client: HttpClient,
  login: Login<Session>,
): HttpClient {
  const renewals = new WeakMap<Session, Promise<boolean>>();

  /** False when the login is over. */
  const renewOnce = (session: Session): Promise<boolean> => {
    const running = renewals.get(session);
    if (running) return running;
    const renewal = login
      .renew(session)
      .then(() => true)
      .catch((failure: unknown) => {
        if (!isTokenRejected(failure)) throw failure;
        if (login.session() === session) login.end(session);
        return false;
      })
      .finally(() => renewals.delete(session));
    renewals.set(session, renewal);
    return renewal;
  };

  /** The same login with other tokens than those that were refused, if there is one. */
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
    } catch (failure) {
      if (!session || !isUnauthorized(failure) || login.isOpenToAll?.(path)) throw failure;
      if (login.session() === session) await renewOnce(session);
      const renewed = newerThan(session);
      if (!renewed) throw failure;
      try {
        return await runAs(renewed);
      } catch (again) {
        if (isUnauthorized(again)) login.refusedAgain?.(renewed);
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
