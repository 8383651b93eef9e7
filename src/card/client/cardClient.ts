import { parseResponse } from "@/base/validation/parseResponse";
import { nonEmptyText, record, type Schema } from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { resolveCardBaseUrl } from "@/base/config/cardBaseUrl";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { messageOf } from "@/base/errors/messageOf";
import { dynamicHttpClient, type HttpClient } from "@/base/http/httpClient";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { serviceNow } from "@/base/http/serviceClock";
import { signedInClient } from "@/base/http/signedInClient";
import { i18n } from "@/i18n/i18n";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import type { BrelCardSession } from "./cardSession";
import { useBrelCardStore } from "./useBrelCardStore";

/** The card service's address on the current network. Empty if there is none. */
export const brelCardBaseURL = (): string =>
  resolveCardBaseUrl(useUserStore.getState().currentAccountNetworkMode);

/** The service's current time. Use it to check whether something from the service has expired. */
export const brelCardNow = (): number => serviceNow(brelCardBaseURL());

/** Like `brelCardBaseURL`, but rerenders the screen when the address changes. */
export const useBrelCardBaseURL = (): string => {
  const networkMode = useCurrentAccountNetworkMode();
  return useServerConfigStore(({ serverConfig }) => resolveCardBaseUrl(networkMode, serverConfig));
};

/** The login for the current network's card service. */
export function brelCardSession(): BrelCardSession | undefined {
  const { session } = useBrelCardStore.getState();
  return session?.baseUrl === brelCardBaseURL() ? session : undefined;
}

export function useBrelCardSession(): BrelCardSession | undefined {
  const baseUrl = useBrelCardBaseURL();
  const session = useBrelCardStore((state) => state.session);
  return session?.baseUrl === baseUrl ? session : undefined;
}

const client = dynamicHttpClient(
  undefined,
  { "X-App-Source": "norvane" },
  {
    // Set for each request, so that a network change takes effect immediately.
    prepare: (request) => {
      const baseURL = brelCardBaseURL();
      return { ...request, baseURL: baseURL && `${baseURL}/api/v1` };
    },
  },
);

/**
 * Longer than for other requests. If a response with new tokens is lost, the user has to sign in again, since the old
 * ones are no longer valid.
 */
const REFRESH_TIMEOUT_MS = 30_000;

const tokensSchema = record({ access_token: nonEmptyText, refresh_token: nonEmptyText });

/** Refreshes a login's tokens. Drops the new ones if the login has changed in the meantime. */
async function performRefresh(session: BrelCardSession): Promise<void> {
  const { data } = await client.post(
    "/auth/refresh",
    { refresh_token: session.refreshToken },
    { timeout: REFRESH_TIMEOUT_MS },
  );
  const { access_token: access, refresh_token: refresh } = parseResponse(tokensSchema, data);
  const { session: current, setTokens } = useBrelCardStore.getState();
  if (current === session) setTokens(access, refresh);
}

/** Sends requests with the user's access token, and refreshes the token when the service rejects it. */
export const brelCardInstance: HttpClient = signedInClient(client, {
  session: brelCardSession,
  authorization: ({ accessToken }) => `Bearer ${accessToken}`,
  isSameLogin: (one, other) => one.email === other.email && one.baseUrl === other.baseUrl,
  renew: performRefresh,
  end: () => useBrelCardStore.getState().clearSession(),
  isOpenToAll: (path) => path.includes("/auth/"),
});

type BrelFailure = { status?: number; detail: string };

/** Turns any error from a card call into what the screens show. */
export function brelFailure(failure: unknown): BrelFailure {
  if (!(failure instanceof HttpError)) return { detail: messageOf(failure) };
  const { response } = failure;
  if (!response) return { detail: i18n.t("common:networkUnstable") };
  const { status, data } = response;
  const { error } = fieldsOf(data);
  return { status, detail: typeof error === "string" ? `${status} ${error}` : `HTTP ${status}` };
}

/** A screen's own message, followed by the details of the error: "The request failed. (500 ...)". */
export function withDetail(text: string, error: unknown): string {
  const { detail } = brelFailure(error);
  return detail ? `${text} (${detail})` : text;
}

/** Returns a function that validates a response and returns its data. */
export const parseAs =
  <T>(schema: Schema<T>) =>
  ({ data }: HttpResponse): T =>
    parseResponse(schema, data);

/** Escapes an ID, so that a slash in it doesn't start another segment of the path. */
export const toPathSegment = (id: string): string => encodeURIComponent(id);
