// The scripts that run in the shop's page. On phones, the app injects them. Browsers don't allow that, so the shop must
// include the bridge file, which contains all of them and also connects the page to the app.
import type { MerchantPageHandoff } from "./handoff";
import { isProcessingPage } from "./processingPage";

/** Runs once per page. Tells the app about errors, and when the user goes back to the checkout form. */
export const PURCHASE_WEBVIEW_SCRIPT = `(function () {
  if (window.__norvaneWatched) return;
  window.__norvaneWatched = true;
  function tell(message) {
    if (window.ReactNativeWebView) window.ReactNativeWebView.postMessage(JSON.stringify(message));
  }
  function diagnose(kind, message, more) {
    tell(Object.assign({ type: "WEBVIEW_DIAGNOSTIC", kind: kind, message: String(message), url: location.href }, more));
  }
  window.addEventListener("error", function (event) {
    diagnose("error", event.message, { filename: event.filename, line: event.lineno, column: event.colno });
  });
  window.addEventListener("unhandledrejection", function (event) {
    var reason = event.reason;
    diagnose("unhandledrejection", (reason && (reason.stack || reason.message)) || reason);
  });
  window.addEventListener("popstate", function () {
    if (location.pathname !== "/checkout") return;
    setTimeout(function () {
      tell({ type: "CHECKOUT_HISTORY_RETURN", url: location.href });
    }, 0);
  });
})();
true;`;

/** Tells the page about a payment if it shows that payment's order. Otherwise, replies with a rejection. */
const HAND_OVER_SCRIPT = `function (detail, origin) {
  var isPage = ${isProcessingPage.toString()};
  var order = {
    merchantOrigin: origin,
    provider: detail.provider,
    orderId: detail.orderId,
    paymentId: detail.paymentId
  };
  if (isPage(location.href, order)) {
    window.dispatchEvent(new CustomEvent("checkout-payment-submitted", { detail: detail }));
    return;
  }
  var refusal = { type: "CHECKOUT_PAYMENT_HINT_REJECTED", reason: "DOCUMENT_MISMATCH" };
  window.ReactNativeWebView.postMessage(JSON.stringify(Object.assign({}, detail, refusal)));
}`;

type SubmissionDetail = {
  type: "CHECKOUT_PAYMENT_SUBMITTED";
  version: 1;
  provider: "kelv" | "tovi";
  orderId: string;
  paymentId: string;
  txid: string;
  outcome: "submitted" | "unknown";
  attemptId: string;
  locale: string;
};

export const submissionDetail = (handoff: MerchantPageHandoff): SubmissionDetail => ({
  type: "CHECKOUT_PAYMENT_SUBMITTED",
  version: 1,
  provider: handoff.provider,
  orderId: handoff.record.request.orderId,
  paymentId: handoff.paymentId,
  txid: handoff.record.txHash,
  outcome: handoff.outcome,
  attemptId: handoff.attemptId,
  locale: handoff.locale,
});

export function merchantSubmissionScript(handoff: MerchantPageHandoff): string {
  const values = [submissionDetail(handoff), handoff.record.request.merchantOrigin];
  return `(${HAND_OVER_SCRIPT})(${values.map((value) => JSON.stringify(value)).join(", ")});\ntrue;`;
}

/**
 * The file that a shop must include in each of its pages, before any other script. Outside a frame or on a phone, the
 * bridge itself does nothing. It works with any parent origin, but accepts nothing from the parent except the message
 * about a payment.
 */
export const BRIDGE_SCRIPT = `(function () {
  if (window.parent === window || window.ReactNativeWebView) return;
  function tell(kind, text) {
    window.parent.postMessage({ norvane: kind, text: text, address: location.href }, "*");
  }
  window.ReactNativeWebView = {
    postMessage: function (text) {
      tell("message", String(text));
    }
  };
  tell("greeting");
  ["pushState", "replaceState"].forEach(function (name) {
    var change = history[name];
    history[name] = function () {
      var result = change.apply(history, arguments);
      tell("address");
      return result;
    };
  });
  window.addEventListener("popstate", function () {
    tell("address");
  });
  document.addEventListener(
    "click",
    function (event) {
      var link = event.target && event.target.closest && event.target.closest("a[href]");
      if (!link) return;
      if (link.origin === location.origin) {
        link.removeAttribute("target");
        return;
      }
      event.preventDefault();
      tell("link", link.href);
    },
    true
  );
  var handOver = ${HAND_OVER_SCRIPT};
  window.addEventListener("message", function (event) {
    if (event.source !== window.parent || !event.data || event.data.norvane !== "submission") return;
    handOver(event.data.detail, location.origin);
  });
})();
${PURCHASE_WEBVIEW_SCRIPT}`;
