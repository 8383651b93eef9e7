import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { storage } from "@/base/storage/storage";
import { secureStore } from "@/platform/secureStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { signInToCard } from "../../../tools/test/signInToCard";
import { localNetwork } from "../../../tools/test/localNetwork";
import {
  brelCreateCardholder,
  brelGetCardholder,
  brelListTopupIntents,
  brelMe,
  brelRequestEmailOTP,
  brelVerifyEmailOTP,
} from "./cardCalls";
import { brelCardSession, brelFailure } from "./cardClient";
import { brelRemitFailure } from "./remitCalls";
import { useBrelCardStore } from "./useBrelCardStore";

const net = localNetwork();
const cardAt = (network: string) => `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/${network}/card`;
const REFRESH = "/auth/refresh";

beforeEach(() => {
  jest.spyOn(console, "error").mockImplementation(() => undefined);
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
  useServerConfigStore.setState({
    serverConfig: {
      creditCardMainnetUrl: ` ${cardAt("main")} `,
      creditCardTestnetUrl: cardAt("test"),
    },
  });
});

const signIn = (email?: string) => signInToCard(net, email);
const calls = (path: string) => net.calls({ path });

test("a sign-in code works only once, and requesting another one right away is rejected", async () => {
  const code = await signIn();
  await expect(brelRequestEmailOTP("ada@example.org")).rejects.toMatchObject({ status: 429 });
  await expect(brelVerifyEmailOTP("ada@example.org", code)).rejects.toMatchObject({ status: 401 });
  expect(calls(REFRESH)).toEqual([]);
  await expect(brelMe()).resolves.toMatchObject({ card_provider: 2 });
});

test("calls rejected at the same time cause only one token refresh, and each is retried once", async () => {
  await signIn();
  net.card.expire({ what: "accessTokens" });
  await Promise.all([brelMe(), brelMe(), brelCreateCardholder()]);
  expect(calls(REFRESH)).toHaveLength(1);
  expect(calls("/me")).toHaveLength(4);

  // If a call with the old tokens is rejected only after the refresh, no second refresh is needed.
  net.card.expire({ what: "accessTokens" });
  net.next({ path: "/me", status: 401, delay: 500 });
  const late = brelMe();
  await brelGetCardholder();
  await late;
  expect(calls(REFRESH)).toHaveLength(2);
});

test.each([
  ["is rejected signs the user out", { status: 401 }, { status: 401 }, false],
  ["fails with a server error keeps the user signed in", { status: 500 }, { status: 500 }, true],
  ["gets no response keeps the user signed in", { drop: true }, { code: "ERR_NETWORK" }, true],
])("a token refresh that %s", async (_, fault, error, staysSignedIn) => {
  await signIn();
  net.card.expire({ what: "accessTokens" });
  net.next({ path: REFRESH, ...fault });
  await expect(brelMe()).rejects.toMatchObject(error);
  expect(brelCardSession() !== undefined).toBe(staysSignedIn);
});

test("a failed token refresh for an old login doesn't sign the user out of the new one", async () => {
  await signIn();
  net.card.expire({ what: "accessTokens" });
  net.next({ path: REFRESH, status: 401, delay: 500 });
  const old = brelMe();
  await signIn("bo@example.org");
  await expect(old).rejects.toMatchObject({ status: 401 });
  expect(brelCardSession()?.email).toBe("bo@example.org");
});

test("a login is valid only on the network where the user signed in", async () => {
  await signIn();
  useUserStore.setState({ currentAccountNetworkMode: "TEST_NET_2" });
  expect(brelCardSession()).toBeUndefined();
  await expect(brelMe()).rejects.toMatchObject({ status: 401 });
  expect(calls("/net/test/card")).toHaveLength(1);
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
  await expect(brelMe()).resolves.toBeDefined();
});

test("the tokens are saved only in the secure store, and removed when the user signs out", async () => {
  await signIn();
  await useBrelCardStore.persist.flush();
  const { accessToken, refreshToken } = brelCardSession()!;
  const plain = (await storage.getItem("brel-card-storage")) ?? "";
  expect(plain).toContain("Ada@Example.org");
  expect([accessToken, refreshToken].some((token) => plain.includes(token))).toBe(false);
  expect(await secureStore.getItem("brelCard.tokens")).toContain(refreshToken);

  useBrelCardStore.getState().clearSession();
  await useBrelCardStore.persist.flush();
  expect(await secureStore.getItem("brelCard.tokens")).toBeNull();
});

test("a list of statuses is sent as one query parameter per status", async () => {
  await signIn();
  await brelListTopupIntents("7", [1, 5, 6]);
  expect(calls("topup-intents")[0]?.query).toEqual({ card_id: "7", status: "6" });
});

test("errors keep the service's message and its reasons for rejecting fields", async () => {
  const body = { error: "No.", fields: [{ field: "a", reason: "b" }, { field: "c" }] };
  net.next({ path: "/me", status: 422, body });
  const failure = await brelMe().catch((error: unknown) => error);
  expect(brelFailure(failure)).toEqual({ status: 422, detail: "422 No." });
  expect(brelRemitFailure(failure).fields).toEqual([{ field: "a", reason: "b" }]);
  expect(brelFailure(new Error("x"))).toEqual({ detail: "x" });
});
