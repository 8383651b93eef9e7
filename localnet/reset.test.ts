/*
 * Runs a local network on a temporary state directory and checks that a reset leaves nothing
 * behind from before it: no payments, no orders and no effects of work that was still in progress.
 * A new network starts before each test and closes after it, but the directory stays until the
 * end, so a restart within a test finds what was saved. The helpers read balances through the
 * network's HTTP routes, while payments and resets go through its control functions.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { waitUntil } from "../tools/test/waitUntil";
import { type LocalNetwork, startLocalNetwork } from "./network";
import { createTestWallet } from "./testWallet";

const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
const friend = `0x${"ab".repeat(20)}`;
const tronFriend = "TXYZopYRdj2D9XRtbG411XZZ3kM5VkAeBf";
/**
 * Assigned again at each start. The helpers read it at the time of the call, so after a restart
 * within a test they reach the new network.
 */
let network: LocalNetwork;

const startNetwork = async () => {
  network = await startLocalNetwork({ state });
};
beforeEach(startNetwork);
// The arrow function looks up the variable late and so closes the network of a restart, not the
// one that the test began with.
afterEach(() => network.close());
afterAll(() => rmSync(state, { recursive: true }));

const post = async (where: string, body: object, headers = {}) => {
  const options = { method: "POST", headers, body: JSON.stringify(body) };
  return (await (await fetch(`${network.origin}/net/main/${where}`, options)).json()) as unknown;
};
const evmCoins = async (chain: "bsc" | "vexa") => {
  const call = { jsonrpc: "2.0", id: 1, method: "eth_getBalance", params: [friend, "latest"] };
  return BigInt(((await post(chain, call)) as { result: string }).result);
};
const tronCoins = async () => {
  const body = { address: tronFriend, visible: true };
  // An account without a balance field counts as 0.
  return ((await post("tron/wallet/getaccount", body)) as { balance?: number }).balance ?? 0;
};

test("a payment in progress during a reset reaches neither the new chain nor the one after a restart", async () => {
  const pay = (amount: string) => {
    const { evmNodes, tron } = network.control;
    return [
      evmNodes.pay({ chain: "bsc", to: friend, amount }),
      tron.pay({ to: tronFriend, amount }),
    ];
  };
  const held = async () => [await evmCoins("bsc"), await tronCoins()];
  // The reset comes after a timeout of 0 to 11 ms, to catch the payments at different stages.
  for (let round = 0; round < 12; round += 1) {
    network.control.evmNodes.change({ welcomeCoins: false });
    network.control.tron.change({ welcomeCoins: false });
    await Promise.all(pay("7"));
    // Exactly 7: a payment of 100 from the round before would give 107, and a balance that
    // outlived the reset 14. The round is compared too, only to show up in a failure.
    expect([round, await held()]).toEqual([round, [7n, 7]]);
    // On each chain, the second payment waits in line behind the first.
    const pending = [...pay("100"), ...pay("100")];
    await new Promise((resolve) => setTimeout(resolve, round));
    network.control.reset();
    // Payments cut off by the reset may reject. Either way they have to be over before the
    // balances are read again.
    await Promise.allSettled(pending);
  }
  await network.close();
  await startNetwork();
  network.control.evmNodes.change({ welcomeCoins: false });
  network.control.tron.change({ welcomeCoins: false });
  expect(await held()).toEqual([0n, 0]);
});

test("orders from before a reset are gone and don't affect new ones with the same number", async () => {
  const { shortAddress: account, keys } = await createTestWallet(network);
  const buy = async (pause: number) => {
    network.control.buy.change({ pause });
    network.control.evmNodes.change({ welcomeCoins: false });
    const order = {
      currencyCode: "AS1",
      cryptoCurrencyId: "tovi-norvane",
      cryptoPayAmount: "10000",
      recipient: account,
      airdropRecipient: friend,
      validityInSeconds: 900,
    };
    const headers = { "x-api-key": "any", "x-detector-root-key": keys.detectorRootKey };
    return ((await post("buy/v1/pay-orders", order, headers)) as { id: number }).id;
  };
  const former = await buy(300);
  // Not awaited, so that the reset comes while the order is being created.
  const made = network.control.swapRelay.create({ account, wallet: friend, gas: "gasless_v2" });
  network.control.reset();
  await Promise.allSettled([made]);
  expect(network.control.swapRelay.orders()).toEqual([]);

  const id = await buy(10);
  // The same number is what makes this test meaningful, as leftover work for the former order
  // would now find the new one.
  expect(id).toBe(former);
  await network.control.buy.pay({ id });
  const order = () => network.control.buy.orders()[0]!;
  await waitUntil(() => order().status === "completed");
  // Without welcome coins, the balance is exactly one bonus. A second payment for the former order
  // would raise it.
  expect(await evmCoins("vexa")).toBe(BigInt(order().bonus!.amount));
});
