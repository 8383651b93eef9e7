// The miner shop that the wallet opens inside the app. It's served from a different origin than the wallet, asks the
// wallet to pay, and trusts only the ledger about a payment, never the wallet's hint.
import { z } from "zod";
import { BRIDGE_SCRIPT } from "../../src/mining/shop/pageScripts";
import { type Call, type ServiceContext, Reply } from "../service";
import { escapeHtml, parseForm, seeOther, webPage } from "../webPage";
import { paymentIdName } from "./api";
import { assetOf, codeOf, type MerchantOrderStore, type Order } from "./orders";

const BRIDGE = "/norvane-bridge.js";
/**
 * In whole currency units, as orders expect: "4" TOVI becomes 400 base units.
 */
const PRICES = { KELV: "2.5", TOVI: "4" };

/**
 * Strict, so a misspelt option throws instead of being ignored. An empty object gives the shop's
 * normal behavior.
 */
const behaviorSchema = z.strictObject({
  /** Sends the wallet nothing but payment requests. */
  isSilent: z.boolean().default(false),
  rejectsHint: z.boolean().default(false),
  neverReady: z.boolean().default(false),
  /** All pages redirect here. */
  redirectTo: z.string().optional(),
});

/** The path of the page where an order is paid. */
export function processingPath(order: Order): string {
  // Uses the newest code's payment ID, so the path goes out of date when the order gets a new
  // code. The provider is the currency in lower case, for example `provider=tovi`.
  const query = new URLSearchParams({
    provider: order.currency.toLowerCase(),
    order_id: order.id,
    [paymentIdName(order)]: codeOf(order).paymentId,
  });
  return `/checkout/processing?${query}`;
}

/** Runs in the page. The order is passed to it as JSON and never becomes part of the code. */
const PROCESSING_SCRIPT = `
var order = JSON.parse(document.getElementById("order").textContent);
var hint = ["nvt_tx", "nvt_status", "app_return_attempt", "app_locale"];
var here = function () { return new URL(location.href); };
var tell = function (message) {
  if (window.ReactNativeWebView) window.ReactNativeWebView.postMessage(JSON.stringify(message));
};
var answer = function (type, txid, attemptId, more) {
  if (order.behavior.isSilent) return;
  tell(Object.assign({ type: type, version: 1, orderId: order.request.orderId, paymentId: order.paymentId,
    txid: txid, attemptId: attemptId }, more));
};
var ready = function () {
  var query = here().searchParams;
  if (query.get("app_return_attempt") && !order.behavior.neverReady) {
    answer("CHECKOUT_PROCESSING_READY", query.get("nvt_tx"), query.get("app_return_attempt"));
  }
};
document.getElementById("pay").addEventListener("click", function () {
  var url = here();
  hint.forEach(function (name) { url.searchParams.delete(name); });
  tell(Object.assign({ type: "PAY_REQUEST", returnUrl: url.href }, order.request));
});
window.addEventListener("checkout-payment-submitted", function (event) {
  var detail = event.detail;
  if (order.behavior.rejectsHint) {
    answer("CHECKOUT_PAYMENT_HINT_REJECTED", detail.txid, detail.attemptId, { reason: "REFUSED" });
    return;
  }
  answer("CHECKOUT_PAYMENT_HINT_APPLIED", detail.txid, detail.attemptId);
  if (order.behavior.isSilent) return;
  var url = here();
  [detail.txid, detail.outcome, detail.attemptId, detail.locale].forEach(function (value, index) {
    url.searchParams.set(hint[index], value);
  });
  history.replaceState(null, "", url.href);
  ready();
});
var poll = function () {
  var query = here().searchParams;
  fetch("/api/payment/check/" + order.paymentId).then(function (reply) { return reply.json(); }).then(function (check) {
    var isPaid = check.status === "completed";
    document.getElementById("state").textContent = isPaid ? "Paid. Thank you!"
      : check.txid ? "Payment detected. Waiting for the next block."
      : query.get("nvt_status") === "unknown" ? "The wallet isn't sure whether it has paid. We're checking."
      : query.get("nvt_tx") ? "The wallet has paid. We're looking for the payment." : "Waiting for your payment";
    document.getElementById("pay").hidden = isPaid;
  }).finally(function () { setTimeout(poll, 1000); });
};
poll();
ready();`;

const BANNER = `<svg xmlns="http://www.w3.org/2000/svg" width="1500" height="320" viewBox="0 0 1500 320">
<defs><linearGradient id="g"><stop stop-color="#000"/><stop offset=".5" stop-color="#0A3680"/><stop offset="1" stop-color="#146CFF"/></linearGradient></defs>
<rect width="1500" height="320" rx="32" fill="url(#g)"/>
<g fill="none" stroke="#8AB6FF" stroke-width="10" stroke-linejoin="round"><rect x="1170" y="75" width="220" height="170" rx="18"/>
<circle cx="1240" cy="160" r="42"/><path d="M1240 118v84M1198 160h84M1320 115h40M1320 160h40M1320 205h40"/></g>
<g fill="#F5F5F5" font-family="system-ui, sans-serif"><text x="80" y="150" font-size="84" font-weight="700">SARN METAL</text>
<text x="80" y="230" font-size="48" fill="#C9DDFF">A miner for your home. Pay in KELV or TOVI.</text></g></svg>`;

/**
 * Registers the shop's routes on `outside` and returns only the switch for its behavior. Orders go
 * into the store it is given, so the rest of the merchant sees them too.
 */
export function createShopPages(
  { outside, keep, origin }: Pick<ServiceContext, "outside" | "keep" | "origin">,
  orders: MerchantOrderStore,
) {
  // Read again at each request, so a change of behavior applies from the next page load.
  const saved = keep<z.output<typeof behaviorSchema>>("shop", () => behaviorSchema.parse({}));
  // Wraps a page so that the bridge script comes before the body. It has therefore run by the time
  // a script in the body starts.
  const page = (path: string, show: (call: Call) => { title: string; body: string }) =>
    outside(`GET ${path}`, (call) => {
      const { redirectTo } = saved.value;
      // Comes before `show`, so a redirected page does no work of its own. Routes registered
      // directly on `outside`, such as the banner and the posted checkout form, don't redirect
      // here.
      if (redirectTo) return new Reply(302, undefined, { location: redirectTo });
      const { title, body } = show(call);
      return webPage({ title, body: `<script src="${BRIDGE}"></script>${body}` });
    });

  outside(
    `GET ${BRIDGE}`,
    () => new Reply(200, BRIDGE_SCRIPT, { "content-type": "text/javascript; charset=utf-8" }),
  );
  outside("GET /banner.svg", () => new Reply(200, BANNER, { "content-type": "image/svg+xml" }));
  page("/product/sarn-metal", () => ({
    title: "SARN METAL",
    body: `<p>A miner for your home. It costs ${PRICES.KELV} KELV or ${PRICES.TOVI} TOVI. This is a sample shop, so nothing is delivered.</p>
<p><a href="/checkout">Buy a miner</a></p>
<p><a href="${origin()}/net/mail" target="_blank">A page outside the shop</a></p>`,
  }));
  page("/checkout", () => ({
    title: "Checkout",
    body: `<form method="post" action="/checkout"><label>Pay in<select name="currency">
<option>KELV<option>TOVI<option value="SARN">SARN, a token that no one has</select></label>
<button>Order</button></form>`,
  }));
  outside("POST /checkout", (call) => {
    const { currency } = parseForm(call);
    // Anything other than KELV is stored as a TOVI order. Choosing SARN thus creates an order for
    // 4 TOVI, and only the page's request to the wallet names the other token.
    const known = currency === "KELV" ? "KELV" : "TOVI";
    const order = orders.add({
      network: "main",
      way: "checkout",
      currency: known,
      amount: PRICES[known],
    });
    // `asks` is joined with `&` because the path already has a query. It isn't saved with the
    // order, so it lasts only as long as it stays in the address.
    return seeOther(processingPath(order) + (currency === "SARN" ? "&asks=SARN" : ""));
  });
  page("/checkout/processing", ({ query }) => {
    // Orders paid by QR code are treated as unknown here, even with a correct ID.
    const order = orders.find(({ id, way }) => id === query.get("order_id") && way === "checkout");
    if (!order) return { title: "There is no such order", body: "" };
    const { id, network, currency, amount, memo } = order;
    // When set, this replaces the token's name in the request, and a TOVI order gets a fixed
    // 64-character identifier in place of its real one. The amount, address and memo stay those of
    // the stored order.
    const foreign = query.get("asks");
    // All that the page's script knows about the order. A click on the button sends `request` to
    // the wallet, `paymentId` is used to ask for the payment's state again a second after each
    // answer, and `behavior` decides which replies to the wallet are held back or turned into a
    // refusal. It is fixed when the page loads, so an open page keeps the old behavior.
    const data = {
      behavior: saved.value,
      paymentId: codeOf(order).paymentId,
      request: {
        orderId: id,
        to: orders.addressOn(network),
        amount,
        tokenName: foreign ?? currency,
        ...(currency === "TOVI" && {
          identifier: foreign ? "5a".repeat(32) : assetOf(order).asset,
        }),
        expiredTime: new Date(codeOf(order).until).toISOString(),
        memo,
      },
    };
    const json = JSON.stringify(data).replaceAll("<", "\\u003c");
    // `foreign` comes from the address, so the title keeps only letters, digits, underscores, dots
    // and spaces: "4 <b>" becomes "4 b". In the body, the script must stay last, because it looks
    // up the order's JSON, the button and the status line as soon as it runs.
    return {
      title: `${amount} ${foreign ?? currency}`.replace(/[^\w. ]/g, ""),
      body: `<p>${escapeHtml(memo)}</p><p id="state" role="status">Waiting for your payment</p>
<p><button id="pay">Pay</button></p><p><a href="/checkout">Order something else</a></p>
<script type="application/json" id="order">${json}</script><script>${PROCESSING_SCRIPT}</script>`,
    };
  });

  return {
    // Replaces the whole behavior instead of merging: options left out go back to their defaults,
    // and a call without arguments resets the shop. Invalid input throws before anything is saved.
    behave: (input: z.input<typeof behaviorSchema> = {}) => saved.set(behaviorSchema.parse(input)),
  };
}
