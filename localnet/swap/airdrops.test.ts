/*
 * Drives the airdrop endpoints of the swap relay over HTTP, while control commands create orders,
 * pay their deposits and set the reward rules. Both tests run on one network, so rewards claimed
 * earlier count against later swaps of the same account and chain. Each swap pays its deposit and
 * returns the order's id; polling that id collects the statuses a client would see until the
 * airdrop is terminal. The first test covers buys and the history, the second covers sells whose
 * reward is held, paid or failed.
 */
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet } from "../testWallet";

let network: LocalNetwork;
let account: string;
const wallet = `0x${"c3".repeat(20)}`;
beforeAll(async () => {
  network = await startLocalNetwork();
  const { control } = network;
  control.swapRelay.change({ pause: 20 });
  control.airdrops.change({ pause: 100 });
  control.evmNodes.change({ welcomeCoins: false });
  account = (await createTestWallet(network)).shortAddress;
});
afterAll(() => network.close());

/** Whatever the service returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;

async function sendRequest(where: string) {
  const answer = await fetch(`${network.origin}/net/main/swap-relay/swap/airdrop${where}`);
  return { status: answer.status, body: (await answer.json()) as Json };
}

/** The airdrop's statuses until it's decided, each once. Errors appear as their HTTP status. */
async function pollAirdrop(swapId: string): Promise<unknown[]> {
  // A Set keeps insertion order and drops repeats, so the result reads as a path, such as 409,
  // pending, success.
  const seen = new Set<unknown>();
  for (let attempt = 0; attempt < 500; attempt += 1) {
    const { status, body } = await sendRequest(`/${swapId}`);
    seen.add(status === 200 ? body.status : status);
    if (body.terminal) return [...seen];
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  throw new Error("The airdrop was never decided.");
}

async function swap(direction: "buy_nvt" | "sell_nvt", amount: string): Promise<string> {
  const { control } = network;
  const order = await control.swapRelay.create({ direction, amount, wallet, account });
  const [to, sum] = [order.deposit, order.amountIn];
  if (direction === "buy_nvt") await control.evmNodes.pay({ to, amount: sum, token: "USDT" });
  else control.mainChain.pay({ to, amount: sum, asset: "DOLV" });
  return order.id;
}

test("large buys earn KELV until the account's rewards run out, and small ones earn nothing", async () => {
  const { body: config } = await sendRequest("/config");
  expect(config).toMatchObject({
    enabled: true,
    buy: { max_claims: 3, threshold_tovi_raw: "5000" },
  });
  // One claim is now the whole allowance: the buy of 100 uses it up, and the later buy of 101
  // finds 1 claim, which isn't below 1.
  network.control.airdrops.change({ buy: { claims: 1 } });
  const large = await swap("buy_nvt", "100");
  expect(await pollAirdrop(large)).toEqual([409, "pending", "success"]);
  const { airdrop } = (await sendRequest(`/${large}`)).body;
  const payments = network.control.mainChain.payments({ address: account });
  // KELV has 7 decimals, so a reward of 10 is 10 × 10^7 = 100000000 base units.
  expect(payments.at(-1)).toMatchObject({ txid: airdrop.reward_tx_hash, amount: "100000000" });
  // This buy stays under the threshold of 50 whole tokens, so it would earn nothing even with a
  // claim left.
  expect(await pollAirdrop(await swap("buy_nvt", "20"))).toEqual([409, "ineligible"]);
  expect(await pollAirdrop(await swap("buy_nvt", "101"))).toEqual([409, "ineligible"]);

  const { items } = (await sendRequest(`/history?norvane_address=${account}&status=success`)).body;
  expect(items).toMatchObject([{ direction: "buy_tovi", reward: { asset: "KELV", amount: "10" } }]);
  const detail = await sendRequest(`/history/${items[0].id}?norvane_address=${account}`);
  expect(detail.body).toMatchObject({ swap_id: large, status: "success" });
  expect((await fetch(detail.body.explorer_url)).status).toBe(200);
  // The entry's id alone isn't enough: under another address, the same entry isn't found.
  expect((await sendRequest(`/history/${items[0].id}?norvane_address=kel1`)).status).toBe(404);
  expect((await sendRequest("/unknown")).status).toBe(404);
});

test("a sell is rewarded in its chain's coin, and tests can hold a reward or make it fail", async () => {
  const { control } = network;
  control.airdrops.change({ isHeld: true });
  // The deposits come from the faucet, so it counts as the seller.
  const id = await swap("sell_nvt", "150");
  // Until the airdrop exists the service answers 409, so there's no pending body to compare yet.
  while ((await sendRequest(`/${id}`)).status === 409)
    await new Promise((end) => setTimeout(end, 20));
  expect((await sendRequest(`/${id}`)).body).toEqual({
    status: "pending",
    terminal: false,
    poll_after_seconds: 3,
  });
  control.airdrops.change({ isHeld: false });
  await pollAirdrop(id);
  const { airdrop } = (await sendRequest(`/${id}`)).body;
  expect(airdrop).toMatchObject({ reward_asset: "ETH", direction: "sell_tovi" });
  const explorer = `${network.origin}/net/main/explorers/ethereum/tx/${airdrop.reward_tx_hash}`;
  expect(await (await fetch(explorer)).text()).toMatch(new RegExp(`${wallet}[^]*0.002 ETH`));
  control.airdrops.change({ failing: 1 });
  // The earlier sell used one of Ethereum's 2 claims, so this one still qualifies and is pending
  // before it fails.
  expect(await pollAirdrop(await swap("sell_nvt", "151"))).toEqual([409, "pending", "failed"]);
});
