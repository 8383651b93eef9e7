import { readAnswer } from "@/base/answers/readAnswer";
import { filledText, record } from "@/base/answers/readers";
import { ENV_CONFIG } from "@/base/config/env";
import { dynamicHttpClient, type HttpClient, type HttpOptions } from "@/base/http/httpClient";
import { signedInClient } from "@/base/http/signedInClient";
import { MINING_SESSION_EXPIRED, miningEvents } from "./miningEvents";
import { selectIsMiningLoggedIn, useMiningAuthStore } from "./useMiningAuthStore";

/** Of the calls that go out without anybody's token. */
const REFRESH_PATH = "/api/user/auth-token-refresh-with-user";
const LIMIT = { timeout: 20_000, withCredentials: false } satisfies HttpOptions;

// Nothing of it is logged: the calls carry passwords.
const client = dynamicHttpClient(ENV_CONFIG.MINING_POOL_URL);
const tokens = record({ data: record({ accessToken: filledText, refreshToken: filledText }) });

type Login = ReturnType<typeof useMiningAuthStore.getState>;

const session = (): Login | undefined => {
  const state = useMiningAuthStore.getState();
  return selectIsMiningLoggedIn(state) ? state : undefined;
};

const end = () => {
  useMiningAuthStore.getState().logout();
  miningEvents.emit(MINING_SESSION_EXPIRED);
};

const signedIn = signedInClient<Login>(client, {
  session,
  authorization: ({ accessToken }) => accessToken ?? "",
  isSameLogin: (one, other) => one.user === other.user,
  renew: async (login) => {
    const { refreshToken } = login;
    const { data } = await client.post(REFRESH_PATH, { refreshToken }, LIMIT);
    const pair = readAnswer(tokens, data).data;
    if (session() === login) login.setTokens(pair.accessToken, pair.refreshToken);
  },
  end,
  refusedAgain: (login) => {
    if (session() === login) end();
  },
});

/** The one way to the mining pool. */
export const miningInstance: Pick<HttpClient, "get" | "post" | "put"> = {
  get: (path, options) => signedIn.get(path, { ...LIMIT, ...options }),
  post: (path, data, options) => signedIn.post(path, data, { ...LIMIT, ...options }),
  put: (path, data, options) => signedIn.put(path, data, { ...LIMIT, ...options }),
};
