/*
 * Drives the listing functions against the real stores and compares the account's active swaps as
 * one string of ids. The steps build on each other, so their order matters: polling, dismissing,
 * opening, sharing the list with another kind of swap, and finally a cached order that is ahead of
 * the fetched one.
 */
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import {
  dismissThorchainBanner,
  listOpenedThorchainOrder,
  listRunningThorchainOrders,
} from "./listThorchainOrder";

const about = {
  accountName: "Ada",
  networkMode: "MAIN_NET",
  token: { identifier: "d0", symbol: "TOVI" },
};
const owner = { norvaneAddress: "kel1", addresses: [] };

const orderOf = (day: number, status = "swap_pending"): ThorchainOrder => ({
  id: `o${day}`,
  kind: "tovi_sell",
  status,
  coin_chain: "bitcoin",
  user_norvane_address: "kel1",
  created_at: `2026-05-0${day}T00:00:00Z`,
});
const listed = () =>
  useOtherAssetsStore.getState().activeSwapIdsByAccount["Ada"]?.["MAIN_NET"]?.join(" ");

test("polling lists only the newest running orders and doesn't bring back a dismissed banner, but opening its order does", () => {
  // Newest first, and one more than the five that fit, so o1 has to stay out.
  const orders = [1, 2, 3, 4, 5, 6].map((day) => orderOf(day)).reverse();
  const poll = () => listRunningThorchainOrders(orders, owner, about);
  poll();
  const newest = "thorchain:o2 thorchain:o3 thorchain:o4 thorchain:o5 thorchain:o6";
  expect(listed()).toBe(newest);
  const before = useOtherAssetsStore.getState();
  poll();
  // Getting the same state object back shows that a repeated poll writes nothing to the store.
  expect(useOtherAssetsStore.getState()).toBe(before);

  // This only remembers the dismissal. Taking the id off the list is a separate step.
  dismissThorchainBanner("thorchain:o6");
  before.removeActiveSwapId("Ada", "MAIN_NET", "thorchain:o6");
  poll();
  expect(listed()).toBe(newest.replace(" thorchain:o6", ""));
  listOpenedThorchainOrder(orderOf(6), about);
  expect(listed()).toBe(newest);

  // Polls don't bring back other kinds of swaps, so those must not be pushed out.
  before.addActiveSwapId("Ada", "MAIN_NET", "relay");
  // The other swap takes one of the five places, which leaves four for the newest orders, so o2 is
  // gone.
  const beside = "thorchain:o3 thorchain:o4 thorchain:o5 thorchain:o6 relay";
  expect(listed()).toBe(beside);
  poll();
  listOpenedThorchainOrder(orderOf(1), about);
  expect(listed()).toBe("thorchain:o4 thorchain:o5 thorchain:o6 relay thorchain:o1");
  poll();
  // The poll brings o3 back in place of o1. The ids are sorted because only membership matters
  // here.
  expect(listed()?.split(" ").sort()).toEqual(beside.split(" ").sort());
  before.removeActiveSwapId("Ada", "MAIN_NET", "relay");

  // The fetched list may be older than the cached order.
  useThorchainOrderCacheStore.getState().upsert("MAIN_NET", orderOf(5, "completed"));
  // A poll only adds orders, so o5 is taken off by hand to see whether it would return.
  before.removeActiveSwapId("Ada", "MAIN_NET", "thorchain:o5");
  poll();
  expect(listed()).not.toContain("thorchain:o5");
});
