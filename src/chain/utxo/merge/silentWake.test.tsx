/*
 * Checks registering a device for wake-up messages and handling such a message, with a local
 * network in place of the servers. The tests count the requests that reach it. Module state in the
 * code under test carries over from one test to the next, so the first test must leave no
 * registration behind.
 */
import { renderHook } from "@testing-library/react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { appState } from "@/platform/appState";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import {
  handleSilentWake,
  registerSilentWakeDevice,
  useSilentWakeRegistration,
} from "./silentWake";

const net = localNetwork();
const CARD = `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/main/card`;
const registrations = () => net.calls({ path: "silent-push" });

for (const level of ["log", "warn"] as const) {
  jest.spyOn(console, level).mockImplementation(() => undefined);
}

// Neither call passes a messaging object, so the default applies. It is undefined, and
// registration returns false before any request.
test("without a push service, no device is registered", async () => {
  useServerConfigStore.setState({ serverConfig: { creditCardMainnetUrl: CARD } });
  renderHook(() => useSilentWakeRegistration(["dolv"]));
  expect(await registerSilentWakeDevice(CARD)).toBe(false);
  expect(registrations()).toEqual([]);
});

test("with a push service, a device is registered once a minute at most, and again if its token changes", async () => {
  let token = "a";
  const messaging = { deviceToken: async () => token };
  const register = () => registerSilentWakeDevice(CARD, messaging);
  expect(await register()).toBe(false);
  // The first attempt had no prepared answer and failed. A failure isn't remembered, so the next
  // call sends again. Of the two answers prepared here, token "a" uses one and token "b" the
  // other.
  net.next({ path: "silent-push", body: { enabled: true }, times: 2 });
  expect([await register(), await register()]).toEqual([true, true]);
  // One failed request and one successful one. The third call sent nothing.
  expect(registrations()).toHaveLength(2);
  expect(registrations()[1]?.body).toMatchObject({ token, platform: "android" });
  token = "b";
  expect([await register(), registrations().length]).toEqual([true, 3]);
});

test("wake-up messages start only one merge at a time, and other messages are ignored", async () => {
  jest.spyOn(appState, "current").mockReturnValue("background");
  const account = await createTestAccount();
  const { shortAddress: to } = account;
  net.mainChain.seed({ to, amount: "700", asset: "DOLV", outputs: 5 });
  makeCurrent(account);
  const sends = () => net.calls({ method: "kelvsnp_txSend" }).length;
  await handleSilentWake({ data: { type: "card" } });
  expect(sends()).toBe(0);
  const wake = { data: { type: "tovi_wake" } };
  // Both calls start before either finishes, so the second finds the first still busy and returns.
  await Promise.all([handleSilentWake(wake), handleSilentWake(wake)]);
  expect(sends()).toBe(1);
});
