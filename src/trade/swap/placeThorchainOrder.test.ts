/*
 * Checks how `placeThorchainOrder` reuses its keys, which orders it refuses to open, and what
 * happens when the user leaves. The real stores are used, and only the three form callbacks are
 * replaced. `place` runs one attempt with a chosen answer from the relay, while `keys` and
 * `opened` record what was sent and which orders were opened. Calls within a test share the saved
 * draft, so their order matters.
 */
import { HttpError } from "@/base/http/httpError";
import { useToastStore } from "@/base/toast/toast";
import { SwapCreateTimeoutError } from "@/swap/relay/swapRelayClient";
import type { ThorchainCreateRequest } from "@/swap/thorchain/relay/thorchainClient";
import type { ThorchainOrder } from "@/swap/thorchain/relay/thorchainOrder";
import { useThorchainOrderCacheStore } from "@/swap/thorchain/relay/useThorchainOrderCacheStore";
import { useThorchainDraftStore } from "@/swap/thorchain/useThorchainDraftStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { placeThorchainOrder, type ThorchainOrderParams } from "./placeThorchainOrder";

/**
 * The name and network mode match the ones that `beforeEach` puts into the user store. Otherwise,
 * the owner wouldn't count as active.
 */
const owner = { accountName: "Ada", accountAddress: "kel1", networkMode: "TEST_NET_2" };
const orderParams: ThorchainOrderParams = {
  kind: "tovi_buy",
  quoteId: "q1",
  coin: { chain: "bitcoin", token: "btc" },
  coinAddress: "tb1",
  nvt: { identifier: "ab".repeat(32), symbol: "TOVI", decimals: 6 },
  gas: { gasless: false, fee: undefined },
};
const made: ThorchainOrder = {
  id: "tho_1",
  kind: "tovi_buy",
  status: "created",
  coin_chain: "bitcoin",
  coin: { symbol: "BTC" },
};
const rejection = (code: string) =>
  new HttpError("ERR_BAD_STATUS", code, { status: 409, headers: {}, data: { code } });

/**
 * One entry per request that was actually sent, so an empty list proves that nothing went out.
 */
const keys: string[] = [];
const opened: string[] = [];
let isInFront = true;
/** Whether the user leaves while the relay is handling the request. */
let leavesMeanwhile = false;
/**
 * An `Error` as the answer makes the request fail. Anything else is merged over `made`, so a test
 * only names the fields that differ.
 */
const place = (
  answer: Partial<ThorchainOrder> | Error,
  change: Partial<ThorchainOrderParams> = {},
) =>
  placeThorchainOrder(
    owner,
    { ...orderParams, ...change },
    {
      createOrder: async (body: ThorchainCreateRequest) => {
        keys.push(body.client_key);
        await Promise.resolve();
        // Happens after the key is recorded and before the answer arrives, so the check before
        // sending has already passed.
        if (leavesMeanwhile) isInFront = false;
        if (answer instanceof Error) throw answer;
        const order = { ...made, ...answer };
        // Does what the real callback promises, because `placeThorchainOrder` prefers the cached
        // order when it checks whether it has ended or been paid.
        useThorchainOrderCacheStore.getState().upsert(owner.networkMode, order);
        return order;
      },
      isInFront: () => isInFront,
      openOrder: (id) => opened.push(id),
    },
  );

beforeEach(() => {
  keys.length = 0;
  opened.length = 0;
  isInFront = true;
  leavesMeanwhile = false;
  useUserStore.setState({ activeUser: "Ada", currentAccountNetworkMode: "TEST_NET_2" });
  // Drafts hold the client keys. One left over from another test would be sent again and distort
  // the comparisons.
  useThorchainDraftStore.setState({ drafts: {} });
  useThorchainOrderCacheStore.setState({ orders: {} });
  useToastStore.setState({ current: undefined });
});

// The first two attempts send the same key, since a network error leaves the draft alone. Success
// links the draft to `tho_1`, so the third attempt gets a new key.
test("after a lost response, the retry uses the same key, and the next order gets a new one", async () => {
  const lost = new HttpError("ERR_NETWORK", "lost");
  await expect(place(lost)).rejects.toBe(lost);
  await expect(place({})).resolves.toEqual({ isOpened: true });
  await place({ id: "tho_2" });
  expect(keys[0]).toBe(keys[1]);
  expect(keys[2]).not.toBe(keys[1]);
  expect(opened).toEqual(["tho_1", "tho_2"]);
  const { activeSwapIdsByAccount: ids } = useOtherAssetsStore.getState();
  expect(JSON.stringify(ids)).toContain("thorchain:tho_1");
});

test("a key that the relay has rejected isn't used again", async () => {
  await expect(place(rejection("client_key_conflict"))).rejects.toBeInstanceOf(HttpError);
  await place({});
  expect(keys[0]).not.toBe(keys[1]);
});

// The last case answers with a Zcash order although Bitcoin was requested. The other two fail
// earlier, because an ended or paid order is ruled out before the coins are compared.
test.each([
  ["that has ended", { status: "completed" }, "CREATE_ALREADY_EXISTS"],
  [
    "that has been paid",
    { legs: { thorchain: [{ deposit_tx_hash: "ab" }] } },
    "CREATE_ALREADY_EXISTS",
  ],
  ["for another coin", { coin_chain: "zcash" }, "asset_mismatch"],
])("an order %s isn't opened", async (_, answer, problem) => {
  await expect(place(answer)).resolves.toEqual({ isOpened: false, problem });
  expect(opened).toEqual([]);
});

test("a user who has left the form only gets a notice, about the new order or about the timeout", async () => {
  leavesMeanwhile = true;
  await place({});
  expect(opened).toEqual([]);
  expect(useToastStore.getState().current?.text1).toMatch(/^Order created/);

  // Has to be reset, or the second attempt would stop before the request. `leavesMeanwhile` is
  // still true, so the user leaves again, and the timeout becomes a notice instead of a rejection.
  isInFront = true;
  await expect(place(new SwapCreateTimeoutError())).resolves.toEqual({ isOpened: false });
  expect(useToastStore.getState().current?.text1).toMatch(/^The request timed out/);
});

test("if the user leaves before the request is sent, it isn't sent", async () => {
  isInFront = false;
  await expect(place({})).resolves.toEqual({ isOpened: false });
  expect(keys).toEqual([]);
});
