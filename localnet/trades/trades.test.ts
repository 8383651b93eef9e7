import { localNetwork } from "../../tools/test/localNetwork";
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
  expect(network.trades.count({ account })).toEqual({ swap: 15, buy: 7, thorchain: 25 });

  const relay = `${origin}/net/main/swap-relay/swap`;
  const read = async (address: string) => (await fetch(address)).json() as Promise<Json>;
  const { items } = await read(`${relay}/airdrop/history?norvane_address=${account}`);
  expect(statusesOf(items)).toEqual(new Set(["failed", "pending", "success"]));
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
