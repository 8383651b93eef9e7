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

/** The card service of the current network; empty when there is none. */
export const brelCardBaseURL = (): string =>
  resolveCardBaseUrl(useUserStore.getState().currentAccountNetworkMode);

/** What the service limits in time ends by this clock. */
export const brelCardNow = (): number => serviceNow(brelCardBaseURL());

/** The same for screens, which are drawn again when it changes. */
export const useBrelCardBaseURL = (): string => {
  const networkMode = useCurrentAccountNetworkMode();
  return useServerConfigStore(({ serverConfig }) => resolveCardBaseUrl(networkMode, serverConfig));
};

/** Who is signed in to the service of the current network. */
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
    // The address of this moment: a change of network moves the very next request.
    prepare: (request) => {
      const baseURL = brelCardBaseURL();
      return { ...request, baseURL: baseURL && `${baseURL}/api/v1` };
    },
  },
);

const tokensSchema = record({ access_token: nonEmptyText, refresh_token: nonEmptyText });

/** New tokens for a login, unless another one has taken its place meanwhile. */
async function performRefresh(session: BrelCardSession): Promise<void> {
  const { data } = await client.post("/auth/refresh", { refresh_token: session.refreshToken });
  const { access_token: access, refresh_token: refresh } = parseResponse(tokensSchema, data);
  const { session: current, setTokens } = useBrelCardStore.getState();
  if (current === session) setTokens(access, refresh);
}

/** The one way to the card service. */
export const brelCardInstance: HttpClient = signedInClient(client, {
  session: brelCardSession,
  authorization: ({ accessToken }) => `Bearer ${accessToken}`,
  isSameLogin: (one, other) => one.email === other.email && one.baseUrl === other.baseUrl,
  renew: performRefresh,
  end: () => useBrelCardStore.getState().clearSession(),
  isOpenToAll: (path) => path.includes("/auth/"),
});

type BrelFailure = { status?: number; detail: string };

/** Any failure of a card call as screens show it. */
export function brelFailure(failure: unknown): BrelFailure {
  if (!(failure instanceof HttpError)) return { detail: messageOf(failure) };
  const { response } = failure;
  if (!response) return { detail: i18n.t("common:networkUnstable") };
  const { status, data } = response;
  const { error } = fieldsOf(data);
  return { status, detail: typeof error === "string" ? `${status} ${error}` : `HTTP ${status}` };
}

/** "The request failed. (500 ...)": a screen's own words, and what the service has said. */
export function withDetail(text: string, error: unknown): string {
  const { detail } = brelFailure(error);
  return detail ? `${text} (${detail})` : text;
}

/** The checked answer of a call. */
export const parseAs =
  <T>(schema: Schema<T>) =>
  ({ data }: HttpResponse): T =>
    parseResponse(schema, data);

/** An id as one part of a path, whatever it holds. */
export const toPathSegment = (id: string): string => encodeURIComponent(id);
