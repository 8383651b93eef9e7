import { HttpError } from "@/base/http/httpError";
import { queryClient } from "@/base/query/queryClient";
import { storage } from "@/base/storage/storage";
import { secureVault } from "@/security/vault/secureVault";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { mapApiErrorToI18nKey, profileErrorKey } from "./apiError";
import { MINING_AUTH_VAULT_RECORD } from "./miningAuthStorage";
import { MINING_SESSION_EXPIRED, miningEvents } from "./miningEvents";
import { startPoolSession, miningQueryKeys } from "./miningQueries";
import { createProfile, getPayoutOverview, listProfiles, loginUser } from "./poolCalls";
import { rowsOf } from "./poolSchemas";
import { registrationProblem, verificationCodeIn } from "./registration";
import { useMiningAuthStore } from "./useMiningAuthStore";

const net = localNetwork();
const REFRESH = "auth-token-refresh";
const ANN = { email: "ann@example.com", password: "miner_2026" };
const expired = jest.fn();
miningEvents.on(MINING_SESSION_EXPIRED, expired);

const signIn = async (who = ANN) => {
  net.miningPool.user(who);
  useMiningAuthStore.getState().setAuth(await loginUser(who));
};
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => "fine",
    (error: unknown) => (error as HttpError).status ?? (error as HttpError).code,
  );
const isSignedIn = () => useMiningAuthStore.getState().accessToken !== null;

beforeEach(async () => {
  useVaultStore.getState().setReady({ mode: "vault" });
  await useMiningAuthStore.persist.whenLoaded();
  useMiningAuthStore.getState().logout();
  expired.mockClear();
});

test("an expired access token is renewed once for several requests, which then all succeed", async () => {
  await signIn();
  net.miningPool.expire({ what: "accessTokens" });
  const answers = await Promise.all([listProfiles(), listProfiles(), listProfiles()]);
  expect(answers).toEqual([[], [], []]);
  expect(net.calls({ path: REFRESH })).toHaveLength(1);
  const { accessToken } = useMiningAuthStore.getState();
  await useMiningAuthStore.persist.flush();
  const kept = await secureVault.get(MINING_AUTH_VAULT_RECORD);
  expect(JSON.parse(String(kept)).state).toMatchObject({ accessToken });
});

test("only a rejected refresh token ends the session, not a temporary failure", async () => {
  await signIn();
  net.miningPool.expire({ what: "accessTokens" });
  net.next({ path: REFRESH, status: 503 });
  expect(await failureOf(listProfiles())).toBe(503);
  expect(isSignedIn()).toBe(true);
  expect(await failureOf(listProfiles())).toBe("fine");

  net.miningPool.expire({ what: "accessTokens" });
  net.miningPool.expire({ what: "refreshTokens" });
  expect(await Promise.all([listProfiles(), listProfiles()].map(failureOf))).toEqual([401, 401]);
  expect(isSignedIn()).toBe(false);
  expect(expired).toHaveBeenCalledTimes(1);
});

test("a token renewal that finishes after a logout doesn't change the next user's session", async () => {
  await signIn();
  net.miningPool.expire({ what: "accessTokens" });
  net.next({ path: REFRESH, delay: 300 });
  const late = failureOf(listProfiles());
  while (net.calls({ path: REFRESH }).length === 0) await new Promise((go) => setTimeout(go, 10));
  useMiningAuthStore.getState().logout();
  await signIn({ email: "bob@example.com", password: "other_2026" });
  const { accessToken } = useMiningAuthStore.getState();
  expect(await late).toBe(401);
  expect(useMiningAuthStore.getState().accessToken).toBe(accessToken);
  expect(expired).not.toHaveBeenCalled();
});

test("the next user sees no data of the previous one, even if a response arrives late", async () => {
  await signIn();
  const queryKey = miningQueryKeys.profiles();
  queryClient.setQueryData(queryKey, [{ id: "1", password: "ann's" }]);
  net.next({ path: "/api/mining-account", delay: 200 });
  const late = queryClient.fetchQuery({ queryKey, queryFn: listProfiles }).catch(() => undefined);
  useMiningAuthStore.getState().logout();
  const bob = { email: "bob@example.com", password: "other_2026" };
  net.miningPool.user(bob);
  await startPoolSession(await loginUser(bob));
  await late;
  expect(queryClient.getQueryData(queryKey)).toBeUndefined();
});

test("a rejected login reports wrong credentials, and isn't mistaken for an expired session", async () => {
  const failure = await loginUser(ANN).catch((error: unknown) => error);
  expect(mapApiErrorToI18nKey(failure)).toBe("mining:errors.invalidCredentials");
  expect(net.calls({ path: REFRESH })).toEqual([]);
  expect(expired).not.toHaveBeenCalled();
});

test("a session that an older version stored unencrypted moves to the vault", async () => {
  const { miningAuthStorage } = await import("./miningAuthStorage");
  await useMiningAuthStore.persist.flush();
  await secureVault.delete(MINING_AUTH_VAULT_RECORD);
  await storage.setItem("mining-auth", "old");
  expect(await miningAuthStorage.getItem()).toBe("old");
  expect(await secureVault.get(MINING_AUTH_VAULT_RECORD)).toBe("old");
  expect(await storage.getItem("mining-auth")).toBeNull();
});

test("a profile gets paid, can't be created twice, and is hidden from other users", async () => {
  await signIn();
  const { shortAddress } = await createTestAccount();
  const form = { name: "Rig", description: "", walletAddress: shortAddress };
  const { id = "", username } = await createProfile(form);
  const again = await createProfile(form).catch((error: unknown) => error);
  expect((again as HttpError).status).toBe(409);
  expect(profileErrorKey(again)).toBe("mining:errors.generic");
  const { txid } = net.miningPool.payNow({ username });
  expect(txid).toMatch(/^[0-9a-f]{64}$/);
  const { miningAccount } = await getPayoutOverview(id);
  expect(miningAccount?.minerBalance?.balance).toBe(
    miningAccount?.minerRedeemedBalance?.redeemedBalance,
  );
  await signIn({ email: "bob@example.com", password: "other_2026" });
  expect(await failureOf(getPayoutOverview(id))).toBe(404);
});

test("all of the pool's cached data can be removed by its root key", () => {
  const keys = Object.values(miningQueryKeys).map((key) =>
    typeof key === "function" ? key("a") : key,
  );
  for (const queryKey of keys) queryClient.setQueryData(queryKey, 1);
  queryClient.removeQueries({ queryKey: miningQueryKeys.all });
  expect(queryClient.getQueryCache().getAll()).toEqual([]);
});

const answer = (status: number, message = "") =>
  new HttpError("ERR_BAD_STATUS", "", { status, headers: {}, data: { error: { message } } });

test.each<[unknown, string]>([
  ["no error", "generic"],
  [new HttpError("ETIMEDOUT", ""), "network"],
  [answer(409, "whatever"), "emailTaken"],
  [answer(400, "This code is required"), "invalidCode"],
  [answer(400, "A password, please"), "weakPassword"],
  [answer(400, "Missing name"), "requiredField"],
  [answer(500), "generic"],
])("%p is shown as %s", (error, key) =>
  expect(mapApiErrorToI18nKey(error)).toBe(`mining:errors.${key}`),
);

test.each<[string, string, string | undefined]>([
  ["abcd1234", "abcd1234", "mining:errors.weakPassword"],
  ["abc d_123", "abc d_123", "mining:errors.weakPassword"],
  ["abcd_123", "abcd_124", "mining:errors.passwordMismatch"],
  ["abcd_123", "abcd_123", undefined],
])("registering with the passwords %s and %s: %s", (password, confirmPassword, problem) =>
  expect(registrationProblem({ password, confirmPassword })).toBe(problem),
);

test("only the digits of a pasted verification code are kept, up to six", () => {
  expect(verificationCodeIn("a12 345678")).toBe("123456");
});

test("a payout that moves to the next page during loading is shown only once", () => {
  const pages = [["c", "b"], ["b", "a"], [undefined]].map((ids) => ({
    data: ids.map((id) => ({ id })),
    total: 5,
  }));
  expect(rowsOf(pages).map(({ id }) => id)).toEqual(["c", "b", "a", undefined]);
});
