/*
 * Runs the order validation against a local merchant whose answers can be altered, delayed or
 * dropped. Each test creates an order, turns its link into a request and a payer context, and
 * looks at the stage or the error message that comes out. Some also count the requests or look
 * into the journal, to show what was skipped or never saved.
 */
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { createShopper, requestFromLink } from "../../../tools/test/merchant";
import { usePcQrPaymentStore } from "./journal";
import { validatePcQrPayment } from "./validation";

const net = localNetwork();
/**
 * Compared before and after a check, this shows whether the merchant was asked at all.
 */
const countRequests = () => net.calls({ path: "/api/payment/" }).length;

/**
 * Fragments of the messages users see, matched with `toContain`.
 */
const CHANGED = "Payment details do not match";
const UNAVAILABLE = "Unable to verify this order";
const EXPIRED = "This order has expired";
const SUBMITTED = "already has a payment";
const TOVI = { identifier: DOLV_IDENTIFIERS.main, symbol: "TOVI", unitScale: 100 };

beforeEach(() => createShopper());

/**
 * Turns both outcomes into text, the stage on success and the message on failure, so one
 * expectation covers either.
 */
const check = async (link: string, token?: typeof TOVI): Promise<string> => {
  const { request, context } = requestFromLink(link);
  return validatePcQrPayment(request, context, token).then(
    ({ stage }) => stage,
    (failure: Error) => failure.message,
  );
};

// At a scale of 100, 2.50 TOVI is 250 sub-units. A wallet token with a scale of 1000, or no token
// at all, doesn't match the quote.
test("an order whose details all match can be paid, in KELV and in tokens", async () => {
  expect(await check(net.merchant.order().link)).toBe("prepared");
  const inTokens = net.merchant.order({ currency: "TOVI", amount: "2.50" }).link;
  expect(await check(inTokens, TOVI)).toBe("prepared");
  expect(await check(inTokens, { ...TOVI, unitScale: 1000 })).toContain(CHANGED);
  expect(await check(inTokens)).toContain(CHANGED);
});

// Each row overrides part of the merchant's answer. An amount of 2 with 20000000 sub-units agrees
// with itself, so it gets as far as the comparison with the link's 1.5 and names both amounts.
// Changing just one of the two makes the quote contradict itself, which gives the general mismatch
// instead.
test.each<[Record<string, unknown>, string]>([
  [{ quote: { memo: "Another" } }, CHANGED],
  [{ quote: { merchantAddress: "kel1shop" } }, CHANGED],
  [{ quote: { network: "TESTNET2" } }, CHANGED],
  [{ quote: { amount: "2", amountRaw: "20000000" } }, "Order: 2 KELV; payment: 1.5 KELV"],
  [{ quote: { amountRaw: "15000001" } }, CHANGED],
  [{ quote: { amount: "0.00000001" } }, CHANGED],
  [{ notificationExpiresAt: "2030-01-01T00:00:00Z" }, CHANGED],
  [{ provider: "tovi" }, CHANGED],
  [{ state: "confirming" }, SUBMITTED],
  [{ canPay: false }, SUBMITTED],
  [{ state: "expired", canPay: false }, EXPIRED],
  [{ queryError: true }, UNAVAILABLE],
  [{ state: "paid" }, UNAVAILABLE],
  [{ retryAfterMs: 1.5 }, UNAVAILABLE],
])("an order with %j can't be paid", async (members, reason) => {
  const { id, link } = net.merchant.order();
  net.merchant.change({ id, members });
  expect(await check(link)).toContain(reason);
});

// The second check fails although the overrides have been emptied, because the first one left a
// locked record in the journal. The equal counts show that it stopped before the request.
test("an order that needs the merchant's review stays blocked, and the merchant isn't asked again", async () => {
  const { id, link } = net.merchant.order();
  net.merchant.change({ id, members: { state: "review_required" } });
  expect(await check(link)).toContain(SUBMITTED);
  net.merchant.change({ id, members: {} });
  const before = countRequests();
  expect(await check(link)).toContain(SUBMITTED);
  expect(countRequests()).toBe(before);
});

// The expired order is saved too, so this also shows that an expired record doesn't lock the order
// against a new code.
test("an order whose quote has expired can be paid with a new QR code", async () => {
  const { id, link } = net.merchant.order({ seconds: 0 });
  expect(await check(link)).toContain(EXPIRED);
  expect(await check(net.merchant.newCode({ id }).link)).toBe("prepared");
});

test("only the merchant in the remote configuration is asked, and only its own valid response counts", async () => {
  const { link } = net.merchant.order();
  const elsewhere = link.replace(/merchantOrigin=.*$/, "merchantOrigin=https%3A%2F%2Fshop.example");
  expect(await check(elsewhere)).toContain(CHANGED);
  // The origin is compared before anything is sent, so another shop gets no request.
  expect(countRequests()).toBe(0);
  net.merchant.answerNext({ redirect: true });
  expect(await check(link)).toContain(UNAVAILABLE);
  net.next({ path: "/api/payment/", drop: true });
  expect(await check(link)).toContain(UNAVAILABLE);
  net.next({ path: "/api/payment/", status: 200, body: "<html>" });
  expect(await check(link)).toContain(UNAVAILABLE);
  expect(await check(link.replace(/NotifyToken=../, "NotifyToken=xx"))).toContain(UNAVAILABLE);

  // Without a shop address in the configuration, there is nothing to compare the link's origin
  // with, so the order is unavailable, not changed.
  const { serverConfig, setServerConfig } = useServerConfigStore.getState();
  setServerConfig({ ...serverConfig, miningPurchaseUrl: undefined });
  expect(await check(link)).toContain(UNAVAILABLE);
  net.next({ path: "/app-data/", status: 503 });
  await useServerConfigStore
    .getState()
    .loadServerConfig({ networkMode: "MAIN_NET", usePreviewData: false });
  expect(await check(link)).toContain(UNAVAILABLE);
  // The same link works once the configuration is back, so none of the failures above locked the
  // order.
  await ensureCurrentServerConfig();
  expect(await check(link)).toBe("prepared");
});

test("an order isn't accepted if the user switches accounts during the check", async () => {
  const other = await createTestAccount("Bo");
  const { link } = net.merchant.order();
  const { request, context } = requestFromLink(link);
  // The answer takes 100 ms and the switch happens after 50, so the account changes while the
  // request is pending.
  net.next({ path: "/api/payment/", delay: 100 });
  const checking = validatePcQrPayment(request, context);
  setTimeout(() => makeCurrent(other), 50);
  await expect(checking).rejects.toThrow(CHANGED);
  const records = Object.values(usePcQrPaymentStore.getState().records);
  // The payer is checked again before the record is saved, so the journal must hold nothing for
  // this session.
  expect(records.some(({ session }) => session.sessionId === request.pcQrSession?.sessionId)).toBe(
    false,
  );
});
