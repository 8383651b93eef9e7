/*
 * Checks the past trades of a new account from the outside and across a restart. The first test
 * creates them through the shared network's controls, then reads rewards and explorer pages over
 * HTTP. The second runs a network of its own on a temporary state directory, because it has to
 * stop and reopen it.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { localNetwork } from "../../tools/test/localNetwork";
import { startLocalNetwork } from "../network";
import { createTestWallet } from "../testWallet";
import { STATUSES } from "../thorchain/orders";

const network = localNetwork();
const origin = process.env.EXPO_PUBLIC_LOCAL_NETWORK!;

/** Whatever the service returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;
const statusesOf = (list: unknown) =>
  new Set((list as Json[]).map(({ status }) => status as string));

test("tests can give an account past orders in every status and count them, and explorers show the payouts", async () => {
  const { shortAddress: account } = await createTestWallet({ origin });
  await network.trades.past({ account, owner: `0x${"5a".repeat(20)}` });
  const orders = network.thorchain.orders();
  expect(statusesOf(orders)).toEqual(new Set(STATUSES));
  // Beyond one order per status, there are three rewarded swaps and a failed one, and a second
  // thorchain order for each of five statuses. A new status changes these numbers.
  expect(network.trades.count({ account })).toEqual({ swap: 15, buy: 7, thorchain: 25 });

  const relay = `${origin}/net/main/swap-relay/swap`;
  const read = async (address: string) => (await fetch(address)).json() as Promise<Json>;
  const { items } = await read(`${relay}/airdrop/history?norvane_address=${account}`);
  expect(statusesOf(items)).toEqual(new Set(["failed", "pending", "success"]));
  // Only a successful reward has been paid out, so only it has a transaction to show.
  const { id } = items.find(({ status }: Json) => status === "success");
  const reward = await read(`${relay}/airdrop/history/${id}?norvane_address=${account}`);
  const page = await fetch(reward.explorer_url);
  expect([page.status, await page.text()]).toEqual([200, expect.stringContaining("Block")]);
  const address = await fetch(`${origin}/net/main/explorer/address/${account}`);
  expect(await address.text()).toMatch(/Transactions +[1-9]/);

  network.swapRelay.maintain({ direction: "tovi_buy", chain: "bitcoin" });
  expect((await read(`${relay}/switches`)).switches).toEqual([
    { platform: "android", direction: "tovi_buy", chain: "bitcoin", token: "btc" },
  ]);
});

test("past orders don't change after the network restarts", async () => {
  const state = mkdtempSync(path.join(tmpdir(), "trades-"));
  let restarting = await startLocalNetwork({ state });
  // Looks the services up at each call, since the variable holds another network after the
  // restart.
  const services = () => {
    const { buy, swapRelay, thorchain } = restarting.control;
    return [buy, swapRelay, thorchain];
  };
  // The copy keeps later changes to the same objects from reaching the earlier picture.
  const orders = () => structuredClone(services().map((service) => service.orders()));
  // Without pauses, an order that isn't held would soon move on and fail the comparison.
  for (const service of services()) service.change({ pause: 0 });
  const { shortAddress: account } = await createTestWallet(restarting);
  await restarting.control.trades.past({ account, owner: `0x${"5a".repeat(20)}` });
  const before = orders();
  await restarting.close();
  restarting = await startLocalNetwork({ state });
  // Long enough for many steps.
  await new Promise((resolve) => setTimeout(resolve, 500));
  const after = orders();
  await restarting.close();
  rmSync(state, { recursive: true });
  expect(after).toEqual(before);
});
