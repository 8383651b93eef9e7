/*
 * Exercises the layer-2 service client and the registration flow against a local test network. A
 * test uses net.next to set how the next matching request is answered, runs the real client code,
 * then reads net.calls to see what was sent. Requests without such a setup get the local network's
 * own answer. The network mode sits in the shared user store, so tests that depend on it set it
 * before they call.
 */
import { handleLog } from "@/base/log/handleLog";
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../tools/test/accounts";
import { localNetwork } from "../../tools/test/localNetwork";
import { ensureVexaOnBoarded } from "./ensureVexaOnBoarded";
import { checkOnBoardingStatusApi, fetchVexaTokenBalances } from "./vexaService";

const net = localNetwork();
const address = "0x9858EfFD232B4033E47d90003D41EC34EcaEda94";
const request = { kelvAddress: "kel", vexaAddress: address, privacyLevel: "pseudonym" } as const;
/**
 * The root key is a recognizable text, so that the failure tests below can search error messages
 * for it.
 */
const check = () => checkOnBoardingStatusApi({ ...request, detectorRootKey: "the-root-key" });
const calls = (method: string) => net.calls({ method });

// Jest hooks may return only a promise or nothing, so void drops the spy that the expression would
// otherwise return.
beforeEach(() => void jest.spyOn(console, "warn").mockReturnValue(undefined));

test.each([
  ["MAIN_NET", "/net/main/"],
  ["TEST_NET_2", "/net/test/"],
  ["Home", "/net/test/"],
])("accounts on %s use the service at %s", async (networkMode, path) => {
  useUserStore.setState({ currentAccountNetworkMode: networkMode });
  net.next({ method: "checkOnBoarding", body: { result: { registered: true } } });
  expect(await check()).toEqual({ registered: true });
  // Matching against an array also compares its length, so exactly one request must have been
  // sent.
  expect(calls("checkOnBoarding")).toMatchObject([{ path: `${path}vexa-service/` }]);
});

describe("a failed request", () => {
  const written: string[] = [];
  beforeEach(() => {
    // The spies push to this same array, so it's emptied in place for each case.
    written.length = 0;
    for (const level of ["info", "error"] as const) {
      jest.spyOn(handleLog, level).mockImplementation(async (_, { error }) => {
        written.push(`${level} ${String(error)}`);
      });
    }
  });
  // The key sits in JSON text inside the message. Once the client turns the whole error into JSON,
  // the quotes around the key are escaped, and redaction has to cope with that form too.
  const errorBody = { error: { code: -32000, message: 'bad {"detectorRootKey":"the-root-key"}' } };

  test.each([
    ["an error with status 200", { body: errorBody }, ["info ", "error {"]],
    ["an error with status 500", { status: 500, body: errorBody }, ["error {"]],
    ["no response", { drop: true }, []],
  ])(
    "keeps the root key out of its error, and is only logged if there was a response (%s)",
    async (_, fault, lines) => {
      net.next({ method: "checkOnBoarding", ...fault });
      // Turns the rejection into a value. If the call succeeded by mistake, the result wouldn't be
      // an Error and the next check would fail.
      const failure = await check().catch((error: Error) => error);
      expect(failure).toBeInstanceOf(Error);
      expect((failure as Error).message).not.toContain("the-root-key");
      // Compares the count as well as the beginnings: a missing line makes the array shorter, and
      // a surplus one is compared with "-", which no written line starts with.
      expect(written.map((line, index) => line.startsWith(lines[index] ?? "-"))).toEqual(
        lines.map(() => true),
      );
    },
  );
});

test("fields missing from a response get default values", async () => {
  const balances = async (data?: object) => {
    net.next({ path: "/balanceOf", body: { data } });
    return fetchVexaTokenBalances({ address });
  };
  expect(await balances()).toEqual({ tokens: [], vaultBalance: null });
  // A numeric 0 is falsy and becomes null, while the text "0" in the next check is truthy and is
  // kept.
  expect(await balances({ balances: [], vault_balance: 0 })).toMatchObject({ vaultBalance: null });
  expect(await balances({ vault_balance: "0" })).toEqual({ tokens: [], vaultBalance: "0" });
  net.next({ method: "checkOnBoarding", body: { result: {} } });
  expect(await check()).toEqual({ registered: false });
});

test("decimals can be strings, and tokens with neither a symbol nor an address are left out", async () => {
  const address = `0x${"1".repeat(40)}`;
  // "6" is read as 6. "six" isn't all digits, so that token loses its decimals but stays in the
  // list.
  const tokens = [{ address, decimals: "6" }, { symbol: "DORU", decimals: "six" }, { decimals: 6 }];
  const balances = tokens.map((token) => ({ token, balance_formatted: "1" }));
  net.next({ path: "/balanceOf", body: { data: { balances } } });
  expect((await fetchVexaTokenBalances({ address })).tokens.map(({ token }) => token)).toEqual([
    { address, decimals: 6 },
    { symbol: "DORU" },
  ]);
});

test("the service lists the tokens of an address with their balances", async () => {
  const token = { chain: "vexa", to: address, token: `0x${"b0003".padStart(40, "0")}` } as const;
  // With the token's 6 decimals, 1500000 units are the 1.5 expected below.
  await net.evmNodes.pay({ ...token, amount: "1500000" });
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
  expect((await fetchVexaTokenBalances({ address })).tokens).toEqual([
    expect.objectContaining({
      token: expect.objectContaining({ symbol: "DORU", decimals: 6 }),
      balance_formatted: "1.5",
    }),
  ]);
});

describe("a layer-2 account", () => {
  test("is registered once, after the node has fully synced the main account", async () => {
    const account = await createTestAccount();
    makeCurrent(account);
    const ensure = () => ensureVexaOnBoarded(account, address, "MAIN_NET");
    net.next({ method: "kelvsnp_status", body: { result: { isFullySynced: false } } });
    expect(await ensure()).toBe(false);
    expect(calls("onBoarding")).toEqual([]);

    // The first registration request fails with 503, yet both calls end in true. Exactly two
    // requests are expected, so nothing registers again after the 200.
    net.next({ method: "onBoarding", status: 503 });
    expect([await ensure(), await ensure()]).toEqual([true, true]);
    expect(calls("onBoarding").map(({ status }) => status)).toEqual([503, 200]);
    expect(calls("onBoarding")[1]?.body).toMatchObject({
      params: { kelvaddress: account.shortAddress, balance: "10000000000", network: "MAIN_NET" },
    });
  });

  test("isn't reported to another network's service if the user has switched networks", async () => {
    const account = await createTestAccount();
    makeCurrent(account);
    useUserStore.setState({ currentAccountNetworkMode: "TEST_NET_2" });
    expect(await ensureVexaOnBoarded(account, address, "MAIN_NET")).toBe(false);
    // Looks at the path, not one method, so a mere status check would fail the test too.
    expect(net.calls({ path: "/vexa-service" })).toEqual([]);
  });
});
