/*
 * Plays events through `stepShop` and checks the resulting state and effects. `shopWith` holds the
 * state and the wallet's facts between steps, and applies the effects that alter those facts, so
 * each event sees what the earlier ones caused. Tests change `facts` directly where the wallet or
 * the navigation would, and then send the event that announces the change. The last tests check
 * the page's locale, the recognition of an order's page, and the injected scripts, which run in a
 * separate context with a fake window.
 */
import { runInNewContext, Script } from "node:vm";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import { createMerchantPageHandoff, merchantPageLocale, matchesMerchantDocument } from "./handoff";
import { BRIDGE_SCRIPT, merchantSubmissionScript, submissionDetail } from "./pageScripts";
import { stepShop } from "./shop";
import {
  accountKeyOf,
  createShopState,
  type ShopEvent,
  type ShopFacts,
  type ShopEffect,
  type ShopState,
} from "./shopState";

const ORIGIN = "https://shop.example";
const PAGE = `${ORIGIN}/checkout/processing?provider=kelv&order_id=M-1&kelv_payment_id=p-1`;
const ASKED = {
  type: "PAY_REQUEST",
  orderId: "M-1",
  to: "kel1shop",
  amount: "2.5",
  tokenName: "KELV",
  expiredTime: "2030-01-01T00:00:00Z",
  returnUrl: PAGE,
  memo: "",
};
const TXID = "ab".repeat(32);
/**
 * The parsed request has no `type`, so it's removed here. `request` must equal what
 * `handlePayRequest` builds from `ASKED`, because a test compares the two.
 */
const { type: _, ...asked } = ASKED;
const request = {
  ...asked,
  source: "webview" as const,
  merchantOrigin: ORIGIN,
  networkMode: "MAIN_NET",
  accountAddress: "kel1me",
};
const record: MerchantPaymentRecovery = {
  request,
  accountAddress: "kel1me",
  txHash: TXID,
  stage: "submitted",
  createdAt: 1,
};
const result = { returnUrl: PAGE, txHash: TXID, tokenName: "KELV" };

/**
 * Creates a shop whose page has loaded, and carries out the effects as the wallet would. The page's messages come from
 * `speaker`.
 */
function shopWith(more: Partial<ShopFacts> = {}, speaker = PAGE) {
  // Numbers the handoff attempts, so that tests can name them: "try-1", "try-2", and so on.
  let attempts = 0;
  const facts: ShopFacts = {
    isOnTop: true,
    areRecordsLoaded: true,
    records: [],
    recoveryOf: () => undefined,
    latestRecovery: undefined,
    networkMode: "MAIN_NET",
    accountAddress: "kel1me",
    language: "ko",
    pendingRequest: null,
    successResult: null,
    tokens: [],
    newAttemptId: () => `try-${(attempts += 1)}`,
    ...more,
  };
  // The shop starts at the product page, not at `PAGE`. Tests can thus tell a reload, which
  // changes `page.url`, from a navigation within the page, which only changes `lastUrl`.
  let state: ShopState = createShopState(`${ORIGIN}/product`, ORIGIN, accountKeyOf(facts));
  const effects: ShopEffect[] = [];
  const send = (event: ShopEvent) => {
    const step = stepShop(state, event, facts);
    state = step.state;
    // Effects are applied only after the step, as a step works on its own copy of the facts. Those
    // without a branch here, such as "pay" and "submit", are just recorded.
    for (const effect of step.effects) {
      effects.push(effect);
      if (effect.do === "setPending") facts.pendingRequest = effect.request;
      if (effect.do === "setResult") facts.successResult = null;
      if (effect.do === "markReady" && facts.successResult) {
        facts.successResult = { ...facts.successResult, returnPageReady: true };
      }
    }
  };
  const say = (message: object, from = speaker) =>
    send({ type: "message", text: JSON.stringify(message), from });
  // These three events cause no effects, so `effects` is still empty when a test begins. They
  // leave the page ready, with `PAGE` as its last URL.
  send({ type: "loadStarted" });
  send({ type: "navigated", url: PAGE });
  send({ type: "loaded" });
  return { facts, send, say, effects, state: () => state, did: () => effects.map((one) => one.do) };
}
type Shop = ReturnType<typeof shopWith>;

/** The user has paid, and the payment screens still cover the shop. */
function pay({ facts, send, say }: Shop, records = [record]) {
  say(ASKED);
  // The shop must be covered before the result arrives. `handleReturn` then does nothing, and only
  // `handleResult` acts on "walletChanged".
  facts.isOnTop = false;
  send({ type: "covered" });
  // Stands for the wallet, which has recorded the payment and replaced the pending request with a
  // result. With empty `records`, no handoff starts.
  Object.assign(facts, { records, successResult: result, pendingRequest: null });
  send({ type: "walletChanged" });
}
/**
 * Builds the page's reply from the details that the page was given. It needs a handoff in
 * progress.
 */
const answerTo = (shop: Shop, type: string) => {
  const { handoff } = shop.state();
  const { orderId, paymentId, txid, attemptId } = submissionDetail(handoff!);
  return { type, version: 1, orderId, paymentId, txid, attemptId };
};

// The second order arrives while the first one's opening exists and the shop hasn't been covered
// yet, so it's ignored.
test("only one order at a time is passed to the payment screens", () => {
  const shop = shopWith();
  shop.say(ASKED);
  shop.say({ ...ASKED, orderId: "M-2" });
  const way = { to: "kel1shop", amount: "2.5", memo: "M-1", tokenName: "KELV" };
  expect(shop.effects.filter((effect) => effect.do === "pay")).toEqual([
    { do: "pay", way: { ...way, merchantPayment: request } },
  ]);
});

// A different port makes a different origin, both for the sender and for the return URL. In the
// last case, `JSON.stringify` leaves out the undefined `expiredTime`, so the parser sees an order
// without that field.
test.each<[string, object, string]>([
  ["a page on another site", ASKED, "https://elsewhere.example/checkout"],
  ["a page on another port of the same host", ASKED, `${ORIGIN}:8443/checkout`],
  ["an order that returns to another site", { ...ASKED, returnUrl: `${ORIGIN}:8443/` }, PAGE],
  ["an incomplete order", { ...ASKED, expiredTime: undefined }, PAGE],
])("no payment is opened for %s", (_name, message, from) => {
  const shop = shopWith();
  shop.say(message, from);
  expect(shop.effects).toEqual([]);
});

// The wallet's own spelling wins over the order's. "aa" finds the identifier "AA", and the review
// gets the symbol "TOV" instead of "TOVI". In the second case, no identifier matches, so the
// symbol decides, and the review gets "bb". Without a token list, the order's values are passed on
// as they are.
test.each<[string, ShopFacts["tokens"], object]>([
  ["found by its identifier", [{ identifier: "AA", symbol: "TOV" }], { tokenName: "TOV" }],
  ["found by its symbol", [{ identifier: "bb", symbol: "tovi" }], { identifier: "bb" }],
  ["if the token list isn't available", "unknown", { tokenName: "TOVI", identifier: "aa" }],
])("a payment is opened for a token %s", (_name, tokens, asset) => {
  const shop = shopWith({ tokens });
  shop.say({ ...ASKED, tokenName: "TOVI", identifier: "aa" });
  expect(shop.effects.at(-1)).toMatchObject({ do: "pay", way: asset });
});

test("an order in a token that the account doesn't hold opens a screen that says so, and is dropped on return", () => {
  const shop = shopWith();
  // Only the exact name "KELV" skips the token search. In lower case, it's looked up like any
  // other token, and this account's list is empty.
  shop.say({ ...ASKED, tokenName: "kelv" });
  expect(shop.did()).toEqual(["setPending", "warn", "showMissingToken"]);
  shop.send({ type: "covered" });
  // The pending request is the same object as the opening's, so the return clears both.
  shop.send({ type: "focused" });
  expect([shop.facts.pendingRequest, shop.state().opening]).toEqual([null, undefined]);
});

test("the page is told about its payment without a reload, and the result is cleared when the user returns", () => {
  const shop = shopWith();
  pay(shop);
  expect(shop.did()).toEqual(["setPending", "pay", "submit"]);
  shop.say(answerTo(shop, "CHECKOUT_PAYMENT_HINT_APPLIED"));
  expect(shop.facts.successResult?.returnPageReady).toBe(true);
  // The page has already applied the payment in place, so this timeout must not start another
  // attempt.
  shop.send({ type: "handoffTimedOut", attemptId: "try-1" });
  const ready = answerTo(shop, "CHECKOUT_PROCESSING_READY");
  // A reply from a URL with another attempt's ID doesn't end the handoff, even if the reply itself
  // is right.
  shop.say(ready, shop.state().handoff!.url.replace("try-1", "try-0"));
  expect(shop.state().handoff).toBeDefined();
  shop.say(ready, shop.state().handoff!.url);
  expect(shop.state().handoff).toBeUndefined();
  shop.facts.isOnTop = true;
  shop.send({ type: "focused" });
  expect(shop.facts.successResult).toBeNull();
  // Still the first URL, which shows that no step loaded the page again.
  expect(shop.state().page.url).toBe(`${ORIGIN}/product`);
});

test("a page that is known only by its origin is told about its payment too, and can then order again", () => {
  // Messages come with a bare origin here, so there's no attempt ID in the sender's address to
  // compare. The reply's own `attemptId` has to match instead, as the "try-0" case below shows.
  const shop = shopWith({}, ORIGIN);
  pay(shop);
  expect(shop.did()).toEqual(["setPending", "pay", "submit"]);
  shop.say(answerTo(shop, "CHECKOUT_PAYMENT_HINT_APPLIED"));
  expect(shop.facts.successResult?.returnPageReady).toBe(true);
  const ready = answerTo(shop, "CHECKOUT_PROCESSING_READY");
  shop.say(ready, "https://elsewhere.example");
  shop.say({ ...ready, attemptId: "try-0" });
  expect(shop.state().handoff).toBeDefined();
  shop.say(ready);
  expect(shop.state()).toMatchObject({ handoff: undefined, hasError: false });
  shop.facts.isOnTop = true;
  shop.send({ type: "focused" });
  // Opening, handoff, and result are all gone by now. If one of them were left, this order would
  // be ignored.
  shop.say({ ...ASKED, orderId: "M-2" });
  expect(shop.did().filter((effect) => effect === "pay")).toHaveLength(2);
});

test("a page that doesn't reply is loaded again, and shows an error if it still doesn't", () => {
  const shop = shopWith();
  pay(shop);
  // The first attempt was made in place. Its timeout starts a second one, which puts the payment's
  // details in the URL of a new load.
  shop.send({ type: "handoffTimedOut", attemptId: "try-1" });
  const { page, handoff } = shop.state();
  expect(handoff).toMatchObject({ inPlace: false, attemptId: "try-2" });
  expect(Object.fromEntries(new URL(page.url).searchParams)).toMatchObject({
    nvt_tx: TXID,
    nvt_status: "submitted",
    app_return_attempt: "try-2",
    app_locale: "en",
  });
  // A late timer of the first attempt must not fail the second.
  shop.send({ type: "handoffTimedOut", attemptId: "try-1" });
  expect(shop.state().hasError).toBe(false);
  shop.send({ type: "handoffTimedOut", attemptId: "try-2" });
  expect(shop.state().hasError).toBe(true);
  // The failed handoff is still in the state, so the retry repeats it under a new ID instead of
  // just loading the page.
  shop.send({ type: "retry" });
  expect(shop.state().handoff?.attemptId).toBe("try-3");
});

test("an order that already has a payment record isn't paid again", () => {
  // The record's stage is "sending", so the page is told that the outcome is unknown. Neither
  // "setPending" nor "pay" may occur.
  const shop = shopWith({ recoveryOf: () => ({ ...record, stage: "sending" }) });
  shop.say(ASKED);
  expect(shop.did()).toEqual(["submit"]);
  expect(shop.state().handoff?.outcome).toBe("unknown");
});

test("a payment without a record is reported only in the return URL", () => {
  const shop = shopWith();
  // Without a record there's no handoff. The transaction ID is added to the return URL, and that
  // page is loaded.
  pay(shop, []);
  expect(shop.state().page.url).toBe(`${PAGE}&nvt_tx=${TXID}`);
  expect(shop.did().at(-1)).toBe("markReady");
});

test("after a switch to another account, the payment result is dropped and the shop starts over", () => {
  const shop = shopWith();
  shop.say(ASKED);
  // The only record of this transaction belongs to the previous account. `handleResult` therefore
  // drops the result, and `handleReturn` then notices the new account key and resets the shop.
  Object.assign(shop.facts, {
    accountAddress: "kel1other",
    records: [record],
    successResult: result,
  });
  shop.send({ type: "walletChanged" });
  expect(shop.facts).toMatchObject({ successResult: null, pendingRequest: null });
  expect(shop.state()).toMatchObject({ opening: undefined, handoff: undefined });
  expect(shop.state().lastUrl).toBe(`${ORIGIN}/product`);
});

test("links to other sites open outside the app, but a page that redirects to one during loading is stopped", () => {
  const shop = shopWith();
  shop.send({ type: "leaving", url: "https://elsewhere.example/" });
  expect(shop.did()).toEqual(["openOutside"]);
  // From here on the page isn't ready, so the same link now counts as a redirect and fails the
  // page.
  shop.send({ type: "loadStarted" });
  shop.send({ type: "leaving", url: "https://elsewhere.example/" });
  expect(shop.state().hasError).toBe(true);
  shop.send({ type: "online" });
  expect(shop.state()).toMatchObject({ hasError: false, isLoading: true });
});

test("the shop shows an error if it has no trusted URL", () => {
  const { hasError, isLoading } = createShopState("http://shop.example", undefined, "");
  expect([hasError, isLoading]).toEqual([true, false]);
});

// The URL's locale comes before the app's language, and regions are cut off: "pt-BR" gives "pt".
// With no locale in the URL, "ko" falls back to "en".
test.each<[string, string, string]>([
  [`${PAGE}&locale=pt-BR`, "ko", "pt"],
  [PAGE, "zh-HK", "zh"],
  [PAGE, "ko", "en"],
])("for the URL %s and the app language %s, the page is shown in %s", (url, language, locale) =>
  expect(merchantPageLocale(url, language)).toBe(locale),
);

// The cases differ from `PAGE` in one point each: an extra parameter, another order, and a user
// name in the URL. The last isn't a URL at all, which must give false rather than throw.
test.each<[string, boolean]>([
  [PAGE, true],
  [`${PAGE}&pc_qr_session_id=1`, false],
  [PAGE.replace("M-1", "M-2"), false],
  [PAGE.replace("https://", "https://me@"), false],
  ["nowhere", false],
])("%s is recognized as the order's payment page: %s", (url, isIt) => {
  const handoff = createMerchantPageHandoff(record, "en", "a");
  expect(matchesMerchantDocument(url, handoff)).toBe(isIt);
});

test("the script tells the right page about a payment, and replies with a rejection on any other page", () => {
  const run = (script: string, href: string) => {
    const [events, posted]: [unknown[], string[]] = [[], []];
    const window = {
      ReactNativeWebView: { postMessage: (text: string) => posted.push(text) },
      dispatchEvent: ({ detail }: { detail: unknown }) => events.push(detail),
    };
    class CustomEvent {
      readonly detail: unknown;
      constructor(_type: string, { detail }: { detail: unknown }) {
        this.detail = detail;
      }
    }
    // The script sees only these globals and the language's built-ins. If `isProcessingPage` used
    // anything else from its module, it would fail here.
    runInNewContext(script, { window, location: { href }, CustomEvent, URL });
    return { events, posted: posted.map((text) => JSON.parse(text) as unknown) };
  };
  const handoff = createMerchantPageHandoff(record, "en", "a");
  const script = merchantSubmissionScript(handoff);
  expect(run(script, PAGE)).toEqual({ events: [submissionDetail(handoff)], posted: [] });
  const refusal = { type: "CHECKOUT_PAYMENT_HINT_REJECTED", reason: "DOCUMENT_MISMATCH" };
  expect(run(script, `${ORIGIN}/checkout`)).toEqual({
    events: [],
    posted: [expect.objectContaining({ ...refusal, attemptId: "a" })],
  });
  // Only compiles the bridge, without running it. This finds syntax errors that arise when the
  // scripts are put together.
  expect(() => new Script(BRIDGE_SCRIPT)).not.toThrow();
});
