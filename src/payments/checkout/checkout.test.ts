import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { storage } from "@/base/storage/storage";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { createShopper } from "../../../tools/test/merchant";
import { reviewParamsOf } from "./reviewParams";
import type * as RecoveryModule from "./recovery";
import {
  assertMerchantNotSubmitted,
  getMerchantRecovery,
  isMerchantRecovery,
  latestMerchantRecovery,
  merchantPaymentStore,
  merchantRecoveryUrl,
  recordMerchantBroadcast,
  refreshMerchantRecovery,
  useMerchantPaymentRecoveryStore,
} from "./recovery";
import { validateMerchantPayment } from "./validation";

const net = localNetwork();
const NAME = "merchant-payment-recovery";
const TXID = "ab".repeat(32);
const CHANGED = "Payment details do not match";
const UNAVAILABLE = "Unable to verify this order";

afterEach(() => jest.restoreAllMocks());

/** What the checkout page asks the current account to pay. */
async function askedFor(
  order: { currency?: "KELV" | "TOVI"; amount?: string; seconds?: number } = {},
): Promise<MerchantPayRequest> {
  const { networkMode, shortAddress: accountAddress } = await createShopper();
  return { ...net.merchant.checkout(order), networkMode: networkMode ?? "", accountAddress };
}
const transferOf = ({ to, memo = "", tokenName, identifier, amount }: MerchantPayRequest) => {
  const unitScale = tokenName === "KELV" ? 10_000_000 : 100;
  const amountSubUnit = String(Math.round(Number(amount) * unitScale));
  return { recipient: to, memo, tokenName, identifier, unitScale, amountSubUnit };
};
const check = (request: MerchantPayRequest, transfer = {}) =>
  validateMerchantPayment(request, { ...transferOf(request), ...transfer }).then(
    () => "fine",
    (failure: Error) => failure.message,
  );

test("an order from the checkout page can be paid only if the transfer matches it", async () => {
  expect(await check(await askedFor())).toBe("fine");
  const inTokens = await askedFor({ currency: "TOVI", amount: "2.5" });
  const identifier = DOLV_IDENTIFIERS.main.toUpperCase();
  expect(await check({ ...inTokens, identifier })).toBe("fine");
  expect(await check(inTokens, { amountSubUnit: "249" })).toContain(
    "Order: 2.5 TOVI; payment: 2.49 TOVI",
  );
});

test.each<[Partial<MerchantPayRequest>, string]>([
  [{ networkMode: "TEST_NET_2" }, CHANGED],
  [{ accountAddress: "kel1other" }, CHANGED],
  [{ returnUrl: "https://elsewhere.example/?kelv_payment_id=1" }, CHANGED],
  [{ returnUrl: "/?kelv_payment_id=1" }, UNAVAILABLE],
  [{ orderId: "M-2" }, CHANGED],
  [{ memo: "Another" }, CHANGED],
  [{ amount: "0.00000001" }, CHANGED],
  [{ amount: "2" }, "Order: 1.5 KELV; payment: 2 KELV"],
])("a request with %j can't be paid", async (change, reason) => {
  expect(await check({ ...(await askedFor()), ...change })).toContain(reason);
});

test.each<[Record<string, unknown>, string]>([
  [{ txid: TXID }, "already has a payment"],
  [{ status: "completed" }, "already has a payment"],
  [{ internalStatus: "confirming" }, "already has a payment"],
  [{ expiresAt: "2020-01-01T00:00:00Z", txid: TXID }, "has expired"],
  [{ amountKelv: "1.5" }, UNAVAILABLE],
  [{ deepLink: "norvane://send?to=1" }, UNAVAILABLE],
  [{ success: false }, CHANGED],
])("an order can't be paid if the shop responds with %j", async (members, reason) => {
  const request = await askedFor();
  net.merchant.change({ id: request.orderId, members });
  expect(await check(request)).toContain(reason);
});

test("a web page instead of the shop's response isn't mistaken for a changed order", async () => {
  const request = await askedFor();
  net.next({ path: "/api/payment/check/", body: "<html>Sign in to the Wi-Fi</html>" });
  expect(await check(request)).toContain(UNAVAILABLE);
});

test("if the checkout page gives no memo, the order's ID is used as the memo", async () => {
  const request = await askedFor();
  const { orderId: id, to, amount } = request;
  const link = new URLSearchParams({ to, amount, memo: id, tokenName: "KELV" });
  net.merchant.change({ id, members: { deepLink: `norvane://send?${link}` } });
  for (const memo of [undefined, ""]) {
    const orderRequest = { ...request, memo };
    const reviewParams = reviewParamsOf(orderRequest, { tokenName: "KELV" });
    expect(await check(orderRequest, { memo: reviewParams.memo })).toBe("fine");
  }
});

test("an order with a saved payment can't be paid again, even after the shop has completed it", async () => {
  const request = await askedFor();
  await recordMerchantBroadcast(request, TXID);
  const { orderId } = request;
  const saved = JSON.parse((await storage.getItem(NAME)) ?? "");
  expect(Object.values(saved.state.records)).toContainEqual(
    expect.objectContaining({ txHash: TXID, stage: "sending" }),
  );
  await expect(recordMerchantBroadcast(request, "cd".repeat(32))).rejects.toThrow(
    "may already have been sent",
  );
  const record = getMerchantRecovery(request)!;
  expect(record.txHash).toBe(TXID);
  expect(new URL(merchantRecoveryUrl(record)).searchParams.get("nvt_status")).toBe("unknown");
  expect(latestMerchantRecovery(request.merchantOrigin)).toBe(record);

  net.merchant.change({
    id: orderId,
    members: { status: "completed", settlementPending: true },
  });
  await refreshMerchantRecovery(record);
  expect(getMerchantRecovery(request)?.resolved).toBeUndefined();
  net.merchant.change({ id: orderId, members: { status: "completed" } });
  await refreshMerchantRecovery(record);
  expect(getMerchantRecovery(request)?.resolved).toBe(true);
  expect(latestMerchantRecovery(request.merchantOrigin)).toBeUndefined();
  expect(() => assertMerchantNotSubmitted(request)).toThrow("may already have been sent");

  makeCurrent(await createTestAccount("Bo"));
  expect(getMerchantRecovery(request)).toBeUndefined();
  await expect(recordMerchantBroadcast(request, TXID)).rejects.toThrow(CHANGED);
});

test("if an account's new address is already in use, its newer records are kept", async () => {
  const request = await askedFor();
  await recordMerchantBroadcast(request, TXID);
  const { networkMode, accountAddress: to = "" } = request;
  const change = { networkMode, from: to, to: "kel1former", isTaken: false };
  merchantPaymentStore.copy(change);
  net.merchant.change({ id: request.orderId, members: { status: "completed" } });
  await refreshMerchantRecovery(getMerchantRecovery(request)!);
  merchantPaymentStore.copy({ ...change, from: change.to, to, isTaken: true });
  expect(getMerchantRecovery(request)?.resolved).toBe(true);
});

test("a payment that can't be saved is rejected, and can be retried", async () => {
  const request = await askedFor();
  jest.spyOn(console, "error").mockImplementation(() => undefined);
  jest.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("full"));
  await expect(recordMerchantBroadcast(request, TXID)).rejects.toThrow("Could not load or save");
  expect(getMerchantRecovery(request)).toBeUndefined();
  await recordMerchantBroadcast(request, TXID);
});

test("one damaged record blocks all checkout payments, and the saved records stay untouched", async () => {
  const request = await askedFor();
  await recordMerchantBroadcast(request, TXID);
  const [record] = Object.values(useMerchantPaymentRecoveryStore.getState().records);
  expect(isMerchantRecovery(record)).toBe(true);
  const returnUrl = "https://elsewhere.example/";
  const damaged = { ...record, request: { ...request, returnUrl } };
  const text = JSON.stringify({ state: { records: { a: record, b: damaged } }, version: 1 });
  await storage.setItem(NAME, text);

  jest.spyOn(console, "error").mockImplementation(() => undefined);
  let reloadedModule: typeof RecoveryModule | undefined;
  jest.isolateModules(() => (reloadedModule = require("./recovery")));
  const { persist } = reloadedModule!.useMerchantPaymentRecoveryStore;
  await new Promise<void>((resolve) => {
    persist.onStatus((status) => status !== "loading" && resolve());
  });
  expect(persist.status()).toBe("damaged");
  expect(() => reloadedModule!.assertMerchantNotSubmitted(request)).toThrow(
    "Could not load or save",
  );
  expect(await storage.getItem(NAME)).toBe(text);
});
