/*
 * Tests how typed names are cleaned, which URLs are accepted, and what addNetwork does with a
 * complete network. The tables at the top call pure functions. The last block runs addNetwork
 * against the local test network and reads the outcome from the user store, which the tests share
 * and which is therefore emptied before each of them.
 */
import type { CustomizedNetwork } from "@/base/config/networkModes";
import { useUserStore } from "@/user/accounts/useUserStore";
import { localNetwork } from "../../../tools/test/localNetwork";
import { addNetwork } from "./addNetwork";
import { cleanNetworkField, isSafeServiceUrl, problemsOf } from "./newNetwork";

const net = localNetwork();

// Two or more spaces at the end are removed before the inner runs are collapsed. In the other
// order, "a  " would become "a " instead of "a".
test.each([
  ["My: (2nd) net!", "My 2nd net"],
  ["a  b", "a b"],
  ["a ", "a "],
  ["a  ", "a"],
  ["  a", "a"],
])("a name typed as %j becomes %j", (typed, name) => {
  expect(cleanNetworkField("name", typed)).toBe(name);
});

test.each([
  ["https://node.example/path", true],
  ["http://node.example", false],
  ["ftp://node.example", false],
  ["http://localhost:8100/net", true],
  ["http://localhost.example", false],
  ["http://nas.local", true],
  ["http://local", false],
  ["http://127.0.0.1", true],
  ["http://10.20.30.40:80", true],
  ["http://172.15.0.1", false],
  ["http://172.16.0.1", true],
  ["http://172.32.0.1", false],
  ["http://192.168.1.1", true],
  ["http://192.169.1.1", false],
  ["http://10.0.0.1.example.com", false],
  ["http://10.0.0.1@example.com", false],
])("recovery phrases can be sent to %s: %p", (url, isSafe) => {
  expect(isSafeServiceUrl(url, false)).toBe(isSafe);
});

test.each([
  ["http://127.0.0.1", false],
  ["http://192.168.1.1:8100", false],
  ["https://192.168.1.1", true],
  ["http://localhost:8100/net", true],
  ["http://nas.local", true],
])("an installed app can send recovery phrases to %s: %p", (url, isSafe) => {
  expect(isSafeServiceUrl(url, true)).toBe(isSafe);
});

describe("a user-added network", () => {
  const home = () => `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/third`;
  const third = (changes: Partial<CustomizedNetwork> = {}): CustomizedNetwork => ({
    name: "Home",
    appID: "00aa11bb",
    rpcUrl: `${home()}/node/`,
    nnsUrl: `${home()}/nns/v1/`,
    explorerUrl: `${home()}/explorer/`,
    ...changes,
  });
  const add = (network: CustomizedNetwork, signal = new AbortController().signal) =>
    addNetwork(network, { onProbeNode: () => undefined, signal });
  const stored = () => useUserStore.getState().customizedNetworks;

  beforeEach(() => useUserStore.setState({ customizedNetworks: [] }));

  test("is saved as typed once its services have responded, and only once", async () => {
    expect(problemsOf(third())).toEqual({});
    // Both calls pass the first name check, because nothing is stored yet. The check that
    // addNetwork repeats after its requests makes the slower one report a problem.
    const results = await Promise.all([add(third()), add(third())]);
    expect(results.map(({ kind }) => kind).sort()).toEqual(["added", "problem"]);
    expect(stored()).toEqual([third()]);
    // None of these is called "Home", so the rejection below comes from the limit on the list's
    // length. A taken name would give "problem".
    const full = ["1", "2", "3", "4", "5"].map((name) => third({ name }));
    useUserStore.setState({ customizedNetworks: full });
    expect((await add(third())).kind).toBe("rejected");
  });

  test.each([
    ["has no name service at that URL", { nnsUrl: "http://localhost:1" }, undefined, "problem"],
    ["rejects the app id", { appID: "d41c07ab" }, undefined, "rejected"],
    ["returns no result", {}, { body: { jsonrpc: "2.0", id: 1 } }, "rejected"],
    ["is a different kind of chain", {}, { body: { result: { chainId: 15 } } }, "rejected"],
    ["doesn't report a chain id", {}, { body: { result: {} } }, "added"],
  ])("is added or refused correctly if it %s", async (_, changes, answer, kind) => {
    if (answer) net.next({ method: "kelvsn_chainStatus", ...answer });
    expect((await add(third(changes))).kind).toBe(kind);
    expect(stored()).toHaveLength(kind === "added" ? 1 : 0);
  });

  test("isn't added after the user has left", async () => {
    const left = new AbortController();
    const adding = add(third(), left.signal);
    // addNetwork has only run up to its first await here, so the abort arrives during the name
    // service check.
    left.abort();
    await adding;
    expect(stored()).toEqual([]);
  });
});
