/*
 * Runs the quotes hook against a local network and checks when it asks for another quote. The
 * helper mounts the hook under fake timers and logs its state as one word per change, and the
 * tests compare that log with the number of quote requests the network saw. One test covers
 * failures that a retry can fix, the other covers refusals that it can't.
 */
import { act, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { makeRequestSigner } from "@/swap/relay/requestSigning";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import type { ThorchainPairOption } from "./swapFormState";
import { useThorchainQuotes } from "./useThorchainQuotes";

const net = localNetwork();
const CALL = { method: "POST", path: "/swap/thorchain/quote" };
const countRequests = () => net.calls(CALL).length;

const pair: ThorchainPairOption = {
  source: "thorchain",
  chain: "bitcoin",
  token: "btc",
  decimals: 8,
  address: "",
  available: true,
  reason: undefined,
};
/**
 * Shared by all renders, so the signer keeps its identity. The hook's fetch effect depends on it,
 * and a new signer on each render would restart the request.
 */
const params = {
  networkMode: "MAIN_NET",
  signer: makeRequestSigner(false, "1".repeat(64)),
  pair,
  kind: "tovi_buy" as const,
  amount: "100000",
  onDisabled: () => undefined,
};

/** `states` records each change of the form's state. */
async function openQuotes() {
  await loadMainNetConfig();
  // Time passes as usual, but the tests can also skip ahead.
  jest.useFakeTimers({ advanceTimers: true, doNotFake: ["setImmediate", "nextTick"] });
  const states: string[] = [];
  const hook = renderHook(
    () => {
      const quotes = useThorchainQuotes(params);
      const { error, isLoading, isFresh } = quotes;
      const now = isLoading ? "loading" : (error ?? (isFresh ? "quoted" : "none"));
      // Repeats are dropped, so two failures in a row with the same error leave one entry.
      if (states.at(-1) !== now) states.push(now);
      return quotes;
    },
    { wrapper: QueryProvider },
  );
  return { states, hook };
}
const pass = (seconds: number) => act(() => jest.advanceTimersByTimeAsync(seconds * 1000));
afterEach(() => void jest.useRealTimers());

test("a quote that couldn't be refreshed is retried automatically, and counts as expired until that succeeds", async () => {
  const { states } = await openQuotes();
  await waitFor(() => expect(states).toEqual(["loading", "quoted"]));
  // Fails the refresh and the first retry. With the first quote and the successful second retry,
  // that makes the four requests counted below.
  net.next({ ...CALL, status: 503, times: 2 });
  await pass(60);
  await waitFor(() => expect(states.at(-1)).toBe("quote_expired"));
  // The first retry fails, too. Each starts 10 seconds after the last failure.
  await waitFor(() => expect(states.at(-1)).toBe("quoted"), { timeout: 40_000 });
  expect(countRequests()).toBe(4);
  expect(states).toEqual(["loading", "quoted", "loading", "quote_expired", "quoted"]);
});

test.each(["amount_below_minimum", "asset_disabled"])(
  "a quote isn't requested again after the error %s",
  async (code) => {
    net.thorchain.refuseNext({ at: "quote", code });
    const { states } = await openQuotes();
    await waitFor(() => expect(states).toHaveLength(2));
    // Three times the ten-second retry delay, so a scheduled retry would have shown up in the
    // count.
    await pass(30);
    expect(countRequests()).toBe(1);
  },
);
