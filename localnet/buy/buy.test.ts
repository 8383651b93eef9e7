/*
 * Tests the local network's buy service over HTTP as a wallet would use it, while
 * `network.control` pays orders, moves prices and forces rare cases. All tests share one network,
 * one user and one state folder, and run in order, so each must leave the user without an unpaid
 * order. Orders are created with `createOrder`, paid through the control, and then polled with
 * `waitForOrder`, because the service notices payments some time later.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet, type TestWallet } from "../testWallet";

/**
 * The state outlives a network that's closed, which is what lets the first test restart the
 * service in the middle of an order.
 */
const folder = mkdtempSync(path.join(tmpdir(), "buy-"));
const vexaAddress = `0x${"a1".repeat(20)}`;
let network: LocalNetwork;
let user: TestWallet;
/**
 * Also used for the restart, so the settings are applied again to each new network. Without
 * welcome coins, the balance of `vexaAddress` consists of the bonus alone, which the first test
 * compares exactly.
 */
const startNetwork = async () => {
  network = await startLocalNetwork({ state: folder });
  network.control.buy.change({ pause: 20 });
  network.control.evmNodes.change({ welcomeCoins: false });
};
beforeAll(async () => {
  await startNetwork();
  user = await createTestWallet(network);
});
afterAll(async () => {
  await network.close();
  rmSync(folder, { recursive: true });
});

/** Whatever the service returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;

/**
 * The default for `owner` is read at each call, so `user` only has to exist by then. The key
 * decides whose orders are visible. A request with a body is a POST, one without is a GET.
 */
async function sendRequest(
  where: string,
  body?: object,
  owner = user.keys.detectorRootKey as string,
) {
  const answer = await fetch(`${network.origin}/net/main/buy/v1${where}`, {
    headers: {
      "content-type": "application/json",
      "x-api-key": "quartzkey",
      "x-detector-root-key": owner,
    },
    ...(body && { method: "POST", body: JSON.stringify(body) }),
  });
  return { status: answer.status, body: (await answer.json()) as Json };
}

/**
 * `more` is spread last, so a test can replace any of these values. The amount is in the
 * currency's smallest unit: 100 USDT with 6 decimals.
 */
const orderBody = (more: object = {}) => ({
  currencyCode: "AS1",
  cryptoCurrencyId: "usdt-tron",
  cryptoPayAmount: "100000000",
  recipient: user.shortAddress,
  validityInSeconds: 900,
  ...more,
});
async function createOrder(more: object = {}): Promise<Json> {
  const { status, body } = await sendRequest("/pay-orders", orderBody(more));
  // Comparing status and body together makes a failure show the service's own error message.
  expect([status, body]).toEqual([
    200,
    expect.objectContaining({ latestStatus: "pending_payment" }),
  ]);
  return body;
}
/**
 * Polls up to 300 times with 20 ms in between, so at least six seconds. Values are compared with
 * `===`, so amounts must be given as strings, as the service sends them.
 */
async function waitForOrder(id: number, members: object): Promise<Json> {
  for (let attempt = 0; attempt < 300; attempt += 1) {
    const { body } = await sendRequest(`/orders/${id}`);
    if (Object.entries(members).every(([name, value]) => body[name] === value)) return body;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error(`The order never reached ${JSON.stringify(members)}.`);
}
async function vexaOf(address: string): Promise<bigint> {
  const body = JSON.stringify({ id: 1, method: "eth_getBalance", params: [address, "latest"] });
  const answer = await fetch(`${network.origin}/net/main/vexa`, { method: "POST", body });
  return BigInt(((await answer.json()) as Json).result);
}

test("an order paid in two parts, with a restart in between, is delivered with its bonus", async () => {
  const made = await createOrder({ airdropRecipient: vexaAddress });
  // Read before anything is paid, yet the total below already contains the bonus: it's counted
  // when the order is created.
  const { body: pool } = await sendRequest("/airdrop");
  await network.control.buy.pay({ id: made.id, amount: "half" });
  // The service must have recorded the first half before it's closed, since the test is about
  // continuing from that state.
  await waitForOrder(made.id, { paymentIntentCryptoFilledAmount: "50000000" });
  await network.close();
  await startNetwork();
  await fetch(`${network.origin}/net/external-wallet/${made.id}`, {
    method: "POST",
    body: "part=rest",
  });
  const done = await waitForOrder(made.id, { latestStatus: "completed" });
  expect(done).toMatchObject({ totalAmount: "8000000000", filledAmount: "8000000000" });
  const payments = network.control.mainChain.payments({ address: user.shortAddress });
  // The user's latest payment on the chain must be the one that the order names, with the full
  // amount.
  expect(payments.at(-1)).toMatchObject({ txid: done.txHash, amount: "8000000000" });
  expect(await vexaOf(vexaAddress)).toBe(40n * 10n ** 18n);
  expect(pool.totalAirdropped).toBe(String(40n * 10n ** 18n));
});

test("the service sees payments in every currency and delivers every coin", async () => {
  const { body: options } = await sendRequest("/orders/purchase-options");
  const paid = new Set<string>();
  for (const asset of options.assets) {
    for (const { paymentCurrencyIds, tiers } of asset.buyOptions) {
      for (const cryptoCurrencyId of paymentCurrencyIds) {
        // KELV is bought only with currencies that no earlier order has used, which saves time.
        // The other coins are bought with every currency they offer.
        if (paid.has(cryptoCurrencyId) && asset.id === "KELV") continue;
        const { decimals } = options.paymentCurrencies.find(
          ({ id }: Json) => id === cryptoCurrencyId,
        );
        const isEther = cryptoCurrencyId.startsWith("eth-");
        const { id, totalAmount } = await createOrder({
          currencyCode: tiers[0].code,
          cryptoCurrencyId,
          cryptoPayAmount: String(
            BigInt(isEther ? 1 : 100) * 10n ** BigInt(decimals - (isEther ? 2 : 0)),
          ),
          recipient: asset.id === "DORU" ? vexaAddress : user.shortAddress,
        });
        expect(BigInt(totalAmount)).toBeGreaterThan(0n);
        await network.control.buy.pay({ id });
        // Waiting for completion also clears the way for the next round, as an account can't have
        // two unpaid orders.
        expect((await waitForOrder(id, { latestStatus: "completed" })).txHash).toMatch(
          /^(0x)?[0-9a-f]{64}$/,
        );
        paid.add(cryptoCurrencyId);
      }
    }
  }
  // Every currency that the service lists must have been used, so one that no coin accepts would
  // fail here.
  expect([...paid].sort()).toEqual(options.paymentCurrencies.map(({ id }: Json) => id).sort());
});

test("the payment ranges of a tier cover everything it sells, and there are no gaps between tiers", async () => {
  network.control.prices.change({ KELV: "0.3" });
  const { body } = await sendRequest("/orders/purchase-options");
  // The price is set back before the checks, so that a failed one doesn't leave 0.3 to the tests
  // that follow.
  network.control.prices.change({ KELV: "0.125" });
  for (const { tiers } of body.assets.flatMap(({ buyOptions }: Json) => buyOptions)) {
    for (const [index, tier] of tiers.entries()) {
      const rate = Number(tier.amountToOneUnit);
      const { minAmount, maxAmount } = tier.cryptoPayAmountRanges[0];
      expect(Number(minAmount)).toBeGreaterThan(0);
      expect(Number(minAmount)).toBeLessThanOrEqual(Number(tier.minPayAmount) / rate + 1e-9);
      // The upper limit is rounded up to three decimals: 33.3333 becomes 33.334, which the range
      // must still include. Subtracting 1e-6 keeps a tiny floating-point excess from adding a
      // whole step.
      expect(
        Math.ceil((Number(tier.maxPayAmount) / rate) * 1000 - 1e-6) / 1000,
      ).toBeLessThanOrEqual(Number(maxAmount));
      if (index > 0) expect(tier.minPayAmount).toBe(tiers[index - 1].maxPayAmount);
    }
  }
});

test("an account sees only its own orders, can't have two unpaid ones, and gets nothing for late payments", async () => {
  const { buy } = network.control;
  const other = await sendRequest("/pay-orders", orderBody({ cryptoPayAmount: "1" }));
  expect(other).toMatchObject({ status: 400 });
  expect(other.body.error).toMatch(/^Amount out of range/);
  // The refusal applies to one request only: the order created right after it succeeds.
  buy.refuseNext({ code: "pair_disabled" });
  expect((await sendRequest("/pay-orders", orderBody())).body.code).toBe("pair_disabled");
  const { id } = await createOrder();
  expect((await sendRequest("/pay-orders", orderBody())).body.error).toMatch(
    /^The current account has pending orders\./,
  );
  expect((await sendRequest(`/orders/${id}`, undefined, "another")).status).toBe(404);
  expect((await sendRequest("/orders", undefined, "another")).body).toEqual([]);
  // Earlier tests left orders of the same user and coin, so finding this one at index 0 also shows
  // that the newest comes first.
  expect((await sendRequest("/orders?assetId=KELV")).body[0].id).toBe(id);

  // Paid at the last moment, and not seen by the service until after the deadline.
  buy.wish({ id, secondsLeft: 0, blindFor: 0.5 });
  await buy.pay({ id });
  // The payment is made but not yet seen. The order must stay open past its deadline, because what
  // counts is when it was paid.
  expect((await sendRequest(`/orders/${id}`)).body.latestStatus).toBe("pending_payment");
  await waitForOrder(id, { latestStatus: "completed" });

  const late = await createOrder();
  buy.wish({ id: late.id, secondsLeft: 0 });
  await waitForOrder(late.id, { latestStatus: "expired" });
  await buy.pay({ id: late.id });
  await buy.pay({ id: late.id, amount: "7" });
  // Late payments are still added up, 100000000 + 7, but the order stays expired.
  await waitForOrder(late.id, {
    paymentIntentCryptoFilledAmount: "100000007",
    latestStatus: "expired",
  });
  expect(await buy.payments({ id: late.id })).toMatchObject([
    { amount: "100000000" },
    { amount: "7" },
  ]);
});
