/*
 * Runs orders through their whole life on a real local network, from the QR link or checkout
 * request to the payment, the mined block and the state the merchant reports. The tests share one
 * network, one paying wallet and one state folder, all set up before the first test.
 * `walletBefore` plays the wallet's side over HTTP, while `net.control` plays the shop, the miner
 * and the clock. The last test closes the shared network and starts another on the same folder.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet, type TestWallet } from "../testWallet";

/**
 * Outlives a single network: the restart test opens a second network on this folder and expects
 * the orders to be there again.
 */
const folder = mkdtempSync(path.join(tmpdir(), "merchant-"));
let net: LocalNetwork;
let payer: TestWallet;
/**
 * Assigns the shared `net`, so helpers that read it when called reach the new network after a
 * restart. With a day between blocks, a payment stays unconfirmed until a test mines a block
 * itself.
 */
const start = async () => {
  net = await startLocalNetwork({ state: folder });
  net.control.mainChain.change({ network: "main", blockSeconds: 86_400 });
};

beforeAll(async () => {
  await start();
  payer = await createTestWallet(net);
});
// The network is closed first because it keeps its state in the folder that is then deleted.
afterAll(async () => {
  await net.close();
  rmSync(folder, { recursive: true });
});

/**
 * Gives 64 characters, the length of a real transaction ID. The letters used are hex digits, so
 * the ID is well formed but belongs to no payment these tests make.
 */
const txid = (letter: string) => letter.repeat(64);

/** Does what a wallet does with the link in a QR code. */
function walletBefore(link: string) {
  const terms = Object.fromEntries(new URLSearchParams(link.split("?")[1]));
  const address = `${terms.merchantOrigin}/api/payment/qr-sessions/${terms.pcQrSessionId}`;
  const headers = { authorization: `Bearer ${terms.pcQrNotifyToken}` };
  // `more` replaces the default headers instead of adding to them, which lets a test send a notice
  // with no token or a wrong one.
  const tell = (body: unknown, more = headers) =>
    fetch(`${address}/submitted`, { method: "POST", headers: more, body: JSON.stringify(body) });
  return {
    address,
    read: async () => (await fetch(address, { headers })).json(),
    tell,
    told: async (body: unknown) => {
      const answer = await tell(body);
      return [answer.status, ((await answer.json()) as Record<string, unknown>).notificationStatus];
    },
    // The default is 1.5 KELV in base units of seven decimals. The memo goes out in hex because
    // the shop finds an order's payments by comparing the hex form of its memo.
    pay: (amount = "15000000") =>
      payer.pay(terms.to!, amount, { memo: Buffer.from(terms.memo!).toString("hex") }),
  };
}

test("a payment on the ledger completes an order without a wallet's notice, and a second payment needs review", async () => {
  const { id, link } = net.control.merchant.order();
  const wallet = walletBefore(link);
  expect(await wallet.read()).toMatchObject({ state: "awaiting_payment", canPay: true });
  const sent = await wallet.pay();
  // The payment is already in the ledger's history but has no height yet, which is what separates
  // "confirming" from "completed".
  expect(await wallet.read()).toMatchObject({ state: "confirming", canPay: false });
  net.control.mainChain.mine({ blocks: 1 });
  const settlement = { acceptedTxids: [sent.txid] };
  expect(await wallet.read()).toMatchObject({ state: "completed", settlement });

  // A completed order refuses a notice about another transaction, yet answers 200 when the notice
  // names the payment that completed it.
  expect(await wallet.told({ txid: txid("a"), outcome: "unknown" })).toEqual([409, undefined]);
  expect(await wallet.told({ txid: sent.txid, outcome: "unknown" })).toEqual([
    200,
    "already_completed",
  ]);
  // Both payments carry the order's memo. The state is worked out anew at each look, so a second
  // one takes even a completed order to review.
  await wallet.pay();
  expect(net.control.merchant.look({ id }).state).toBe("review_required");
});

test("a payment needs review if its amount is wrong or the quote has expired", async () => {
  const [wrong, late] = [net.control.merchant.order(), net.control.merchant.order()];
  // One base unit too much is enough, since the sum paid must equal the order's amount exactly.
  await walletBefore(wrong.link).pay("15000001");
  expect(net.control.merchant.look({ id: wrong.id }).state).toBe("review_required");
  net.control.merchant.expire({ id: late.id });
  expect(net.control.merchant.look({ id: late.id }).state).toBe("expired");
  // `expire` ended the quote at that moment, so this payment's timestamp falls outside it. The
  // payment still counts as the order's, hence review and not "expired".
  await walletBefore(late.link).pay();
  expect(net.control.merchant.look({ id: late.id }).state).toBe("review_required");
});

test("after the first notice, an order waits for that payment and rejects notices about others", async () => {
  const { id, link } = net.control.merchant.order();
  const wallet = walletBefore(link);
  const notice = { txid: txid("b"), outcome: "unknown" };
  expect((await wallet.tell(notice, {} as never)).status).toBe(401);
  expect((await wallet.tell(notice, { authorization: "Bearer x" })).status).toBe(401);
  // None of these three refused notices claims the order: the next valid one is still accepted as
  // the first, with 202.
  expect((await wallet.tell({ txid: "b" })).status).toBe(400);
  expect(await wallet.told(notice)).toEqual([202, "accepted"]);
  expect(await wallet.told({ ...notice, outcome: "submitted" })).toEqual([200, "duplicate"]);
  expect(await wallet.told(notice)).toEqual([200, "duplicate"]);
  expect(await wallet.told({ ...notice, txid: txid("c") })).toEqual([409, undefined]);
  // The repeated notice changed the outcome from "unknown" to "submitted", and the later "unknown"
  // didn't change it back.
  const submission = { txid: txid("b"), outcome: "submitted" };
  expect(await wallet.read()).toMatchObject({ state: "confirming", submission });
  // Without a notice the order would now be "expired". With one, a payment may be under way, so it
  // needs review.
  net.control.merchant.expire({ id });
  expect(await wallet.read()).toMatchObject({ state: "review_required" });
  // A session that doesn't exist gives 404 even with a wrong token, while a wrong token for a
  // known session gave 401.
  const unknown = wallet.address.replace(/.{4}$/, "0000");
  expect((await fetch(unknown, { headers: { authorization: "Bearer x" } })).status).toBe(404);
});

test("a new QR code for an order starts a new session, and tests can override responses", async () => {
  // With zero seconds the quote ends as it begins, so the order is expired at the first read.
  const { id, link } = net.control.merchant.order({ currency: "TOVI", amount: "2.5", seconds: 0 });
  expect(await walletBefore(link).read()).toMatchObject({ state: "expired" });
  const renewed = walletBefore(net.control.merchant.newCode({ id }).link);
  const before = await walletBefore(link).read();
  const now = await renewed.read();
  expect(now).toMatchObject({
    orderId: id,
    state: "awaiting_payment",
    quote: { amountRaw: "250" },
  });
  // Payment IDs belong to a QR code's session and not to the order, and the old session can still
  // be read.
  expect(now.paymentId).not.toBe(before.paymentId);
  // The override is merged into the quote of the response: `amountRaw` keeps 250, which is 2.5
  // TOVI at two decimals.
  net.control.merchant.change({ id, members: { quote: { amount: "3" } } });
  expect((await renewed.read()).quote).toMatchObject({ amount: "3", amountRaw: "250" });
  net.control.merchant.answerNext({ redirect: true });
  // Without "manual", `fetch` would follow the redirect and hide the 307.
  const moved = await fetch(renewed.address, { redirect: "manual" });
  expect([moved.status, moved.headers.get("location")]).toEqual([
    307,
    expect.stringMatching(/moved=1$/),
  ]);
});

test("an order from the checkout page shows its transaction, and is completed once that's mined", async () => {
  const request = net.control.merchant.checkout({ currency: "TOVI", amount: "3" });
  const paymentId = new URL(request.returnUrl).searchParams.get("tovi_payment_id");
  const check = async () =>
    (await fetch(`${request.merchantOrigin}/api/payment/check/${paymentId}`)).json();
  expect(await check()).toMatchObject({ status: "pending", internalStatus: "pending" });
  await payer.run(
    {
      identifier: request.identifier,
      recipients: [{ recipient: request.to, amount: "300" }],
      memo: Buffer.from(request.memo).toString("hex"),
      fee: "200000",
    },
    "kelvsnp_txMakeNVTTransfer",
  );
  const txHash = expect.stringMatching(/^[0-9a-f]{64}$/);
  // The outer status stays "pending" until a block holds the payment. Only `internalStatus` and
  // `txid` show that it was seen.
  expect(await check()).toMatchObject({
    status: "pending",
    internalStatus: "confirming",
    txid: txHash,
  });
  net.control.mainChain.mine({ blocks: 1 });
  expect(await check()).toMatchObject({ status: "completed", amountRaw: "300" });
});

test("the merchant's pages create orders and payment links, and show an order's state", async () => {
  const order = (form: Record<string, string>) =>
    fetch(`${net.origin}/net/merchant`, { method: "POST", body: new URLSearchParams(form) });
  const form = { network: "main", currency: "KELV", amount: "2", kind: "order" };
  // `fetch` follows the redirect after the form, so `page.url` is the address of the order's own
  // page.
  const page = await order(form);
  expect(await page.text()).toContain("/#link=norvane%3A%2F%2Fsend%3Fto%3D");
  const picture = await fetch(`${page.url}/code.gif`);
  expect(picture.headers.get("content-type")).toBe("image/gif");
  const state = `${net.outsideOrigin}${new URL(page.url).pathname}/state`;
  expect(await (await fetch(state)).text()).toContain("Waiting for your payment");
  expect(await (await order({ ...form, kind: "link" })).text()).toContain("A plain payment link");
  // Eight decimals are one more than KELV has.
  expect((await order({ ...form, amount: "0.00000001" })).status).toBe(400);
});

test("orders survive a restart", async () => {
  const { id, link } = net.control.merchant.order();
  await walletBefore(link).pay();
  await walletBefore(link).tell({ txid: txid("d"), outcome: "unknown" });
  // The order has both a payment and a notice by now, so the comparison covers the ledger as well
  // as the order store.
  const before = net.control.merchant.look({ id });
  await net.close();
  await start();
  expect(net.control.merchant.look({ id })).toEqual(before);
});
