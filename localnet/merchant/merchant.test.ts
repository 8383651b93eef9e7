import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createTestWallet, type TestWallet } from "../testWallet";

const folder = mkdtempSync(path.join(tmpdir(), "merchant-"));
let net: LocalNetwork;
let payer: TestWallet;
const start = async () => {
  net = await startLocalNetwork({ state: folder });
  net.control.mainChain.change({ network: "main", blockSeconds: 86_400 });
};

beforeAll(async () => {
  await start();
  payer = await createTestWallet(net);
});
afterAll(async () => {
  await net.close();
  rmSync(folder, { recursive: true });
});

const txid = (letter: string) => letter.repeat(64);

/** What a wallet does with the text of a code. */
function walletBefore(link: string) {
  const terms = Object.fromEntries(new URLSearchParams(link.split("?")[1]));
  const address = `${terms.merchantOrigin}/api/payment/qr-sessions/${terms.pcQrSessionId}`;
  const headers = { authorization: `Bearer ${terms.pcQrNotifyToken}` };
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
    pay: (amount = "15000000") =>
      payer.pay(terms.to!, amount, { memo: Buffer.from(terms.memo!).toString("hex") }),
  };
}

test("an order follows the ledger, whether or not a wallet has told of its payment", async () => {
  const { id, link } = net.control.merchant.order();
  const wallet = walletBefore(link);
  expect(await wallet.read()).toMatchObject({ state: "awaiting_payment", canPay: true });
  const sent = await wallet.pay();
  expect(await wallet.read()).toMatchObject({ state: "confirming", canPay: false });
  net.control.mainChain.mine({ blocks: 1 });
  const settlement = { acceptedTxids: [sent.txid] };
  expect(await wallet.read()).toMatchObject({ state: "completed", settlement });

  expect(await wallet.told({ txid: txid("a"), outcome: "unknown" })).toEqual([409, undefined]);
  expect(await wallet.told({ txid: sent.txid, outcome: "unknown" })).toEqual([
    200,
    "already_completed",
  ]);
  await wallet.pay();
  expect(net.control.merchant.look({ id }).state).toBe("review_required");
});

test("a wrong amount and a late payment are looked at by people", async () => {
  const [wrong, late] = [net.control.merchant.order(), net.control.merchant.order()];
  await walletBefore(wrong.link).pay("15000001");
  expect(net.control.merchant.look({ id: wrong.id }).state).toBe("review_required");
  net.control.merchant.expire({ id: late.id });
  expect(net.control.merchant.look({ id: late.id }).state).toBe("expired");
  await walletBefore(late.link).pay();
  expect(net.control.merchant.look({ id: late.id }).state).toBe("review_required");
});

test("a notice makes an order wait for its payment, and the first one stands", async () => {
  const { id, link } = net.control.merchant.order();
  const wallet = walletBefore(link);
  const notice = { txid: txid("b"), outcome: "unknown" };
  expect((await wallet.tell(notice, {} as never)).status).toBe(401);
  expect((await wallet.tell(notice, { authorization: "Bearer x" })).status).toBe(401);
  expect((await wallet.tell({ txid: "b" })).status).toBe(400);
  expect(await wallet.told(notice)).toEqual([202, "accepted"]);
  expect(await wallet.told({ ...notice, outcome: "submitted" })).toEqual([200, "duplicate"]);
  expect(await wallet.told(notice)).toEqual([200, "duplicate"]);
  expect(await wallet.told({ ...notice, txid: txid("c") })).toEqual([409, undefined]);
  const submission = { txid: txid("b"), outcome: "submitted" };
  expect(await wallet.read()).toMatchObject({ state: "confirming", submission });
  net.control.merchant.expire({ id });
  expect(await wallet.read()).toMatchObject({ state: "review_required" });
  const unknown = wallet.address.replace(/.{4}$/, "0000");
  expect((await fetch(unknown, { headers: { authorization: "Bearer x" } })).status).toBe(404);
});

test("a new code of an order is a new session, and tests say what its answers hold", async () => {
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
  expect(now.paymentId).not.toBe(before.paymentId);
  net.control.merchant.change({ id, members: { quote: { amount: "3" } } });
  expect((await renewed.read()).quote).toMatchObject({ amount: "3", amountRaw: "250" });
  net.control.merchant.answerNext({ redirect: true });
  const moved = await fetch(renewed.address, { redirect: "manual" });
  expect([moved.status, moved.headers.get("location")]).toEqual([
    307,
    expect.stringMatching(/moved=1$/),
  ]);
});

test("an order of the checkout page tells its transaction, and is done with its block", async () => {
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
  expect(await check()).toMatchObject({
    status: "pending",
    internalStatus: "confirming",
    txid: txHash,
  });
  net.control.mainChain.mine({ blocks: 1 });
  expect(await check()).toMatchObject({ status: "completed", amountRaw: "300" });
});

test("people order on a page, and see there how far it is", async () => {
  const order = (form: Record<string, string>) =>
    fetch(`${net.origin}/net/merchant`, { method: "POST", body: new URLSearchParams(form) });
  const form = { network: "main", currency: "KELV", amount: "2", kind: "order" };
  const page = await order(form);
  expect(await page.text()).toContain("/#link=norvane%3A%2F%2Fsend%3Fto%3D");
  const picture = await fetch(`${page.url}/code.gif`);
  expect(picture.headers.get("content-type")).toBe("image/gif");
  const state = `${net.outsideOrigin}${new URL(page.url).pathname}/state`;
  expect(await (await fetch(state)).text()).toContain("Waiting for your payment");
  expect(await (await order({ ...form, kind: "link" })).text()).toContain("A plain payment link");
  expect((await order({ ...form, amount: "0.00000001" })).status).toBe(400);
});

test("orders outlive a restart", async () => {
  const { id, link } = net.control.merchant.order();
  await walletBefore(link).pay();
  await walletBefore(link).tell({ txid: txid("d"), outcome: "unknown" });
  const before = net.control.merchant.look({ id });
  await net.close();
  await start();
  expect(net.control.merchant.look({ id })).toEqual(before);
});
