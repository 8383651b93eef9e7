// The miner shop's checkout page as a state machine. One pure function handles every event from the page, the payment
// screens, timers, and the user. It guarantees that the wallet takes orders only from pages of the shop's own origin,
// that it passes one order at a time to the payment screens (and none while a payment is being handed back), and that
// an account with a payment record for an order never pays it again. The page is told about the recorded payment
// instead.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { secureOriginOf } from "@/payments/checkoutUrl";
import { failHandoff, startHandoff, handleHandoffReply } from "./handoffSteps";
import { failPage, endLoad, loadPage, startLoad } from "./pageLoad";
import { handleCovered, handleReturn, handleResult } from "./paymentReturn";
import {
  type ShopEvent,
  type ShopFacts,
  type ShopEffect,
  type ShopState,
  ShopStep,
} from "./shopState";
import { failOpening, handlePayRequest, timeOutOpening } from "./openPayment";

const BLANK = "about:blank";
const pathOf = (url: string) => (URL.canParse(url) ? new URL(url).pathname : undefined);

/**
 * The handoff comes last, so that it sees the page already marked as failed.
 */
function failLoad(step: ShopStep, warning: string) {
  step.effects.push({ do: "warn", text: warning });
  failPage(step);
  failHandoff(step);
}

function handleNavigated(step: ShopStep, url: string) {
  // A blank page counts as a failed load, so the shop is loaded again on return.
  if (url === BLANK) {
    step.change({ isPageReady: false, hasLoadFailed: true, reloadsOnReturn: true });
  }
  const { opening, handoff } = step.state;
  if (!opening && step.isOfShop(url)) {
    const attempt = new URL(url).searchParams.get("app_return_attempt");
    // During a handoff, only the URL of the current attempt is remembered. If "try-2" is running,
    // a late navigation with "try-1" in its URL doesn't replace `lastUrl`, which a retry would
    // load.
    if (!handoff || attempt === handoff.attemptId) step.change({ lastUrl: url });
  }
  if (step.state.opening?.leftCheckout) handleReturn(step);
}

function handleLeaving(step: ShopStep, url: string) {
  const { isPageReady, handoff, opening } = step.state;
  // Only a page that is ready and idle can send the user elsewhere. At any other time, the
  // navigation is treated as a failure of the page.
  if (isPageReady && !handoff && !opening && step.facts.isOnTop) {
    step.effects.push({ do: "openOutside", url });
    return;
  }
  step.effects.push({ do: "warn", text: `Blocked navigation: ${url}` });
  failPage(step);
}

function handleRenderLost(step: ShopStep) {
  step.effects.push({ do: "warn", text: `Render process terminated: ${step.state.lastUrl}` });
  step.change({ isPageReady: false, isRenderLost: true, reloadsOnReturn: true });
  // If the shop is covered or a payment is being opened, the flags above make `handleReturn` load
  // the page later.
  if (!step.state.opening && step.facts.isOnTop) retry(step);
}

function handleOnline(step: ShopStep) {
  const { opening, hasError } = step.state;
  if (step.facts.isOnTop && !opening && hasError) retry(step);
}

function retry(step: ShopStep) {
  const { handoff, activeRecovery, lastUrl, origin } = step.state;
  if (!origin) return;
  // A handoff in progress is always repeated. A recovery that is merely active counts only if the
  // last URL has its order's origin and path. The query is ignored. For example, a user who has
  // moved on from "/checkout/processing" to "/product" just gets "/product" again.
  const record = handoff?.record ?? activeRecovery;
  const isItsPage =
    record &&
    secureOriginOf(lastUrl) === record.request.merchantOrigin &&
    pathOf(lastUrl) === pathOf(record.request.returnUrl);
  if (record && (handoff || isItsPage)) startHandoff(step, record, true, true);
  else loadPage(step, lastUrl);
}

function handleMessage(step: ShopStep, text: string, from: string) {
  let message: unknown;
  try {
    message = JSON.parse(text);
  } catch {
    return;
  }
  // Replies to a handoff are taken out first. Whatever matches no type below goes to
  // `handlePayRequest`, which ignores everything but valid pay requests.
  if (handleHandoffReply(step, message, from)) return;
  const { type, url } = fieldsOf(message);
  if (type === "WEBVIEW_DIAGNOSTIC") {
    step.effects.push({ do: "warn", text: `JavaScript error: ${text}` });
  } else if (type === "CHECKOUT_HISTORY_RETURN") {
    handleHistoryReturn(step, url);
  } else {
    handlePayRequest(step, message, from);
  }
}

function handleHistoryReturn(step: ShopStep, url: unknown) {
  const { handoff } = step.state;
  const isCheckoutPage =
    typeof url === "string" && step.isOfShop(url) && pathOf(url) === "/checkout";
  if (!isCheckoutPage || handoff || step.facts.successResult) return;
  step.change({ lastUrl: url });
  startLoad(step);
  // Neither the page's URL nor its `instance` changes here, so the state alone wouldn't cause a
  // reload.
  step.effects.push({ do: "reload" });
}

function checkOrder(step: ShopStep) {
  const { latestRecovery } = step.facts;
  if (latestRecovery) startHandoff(step, latestRecovery);
}

/**
 * The mapped type demands a handler for each event type, so a new event without one doesn't
 * compile.
 */
const HANDLERS: {
  [Type in ShopEvent["type"]]: (step: ShopStep, event: ShopEvent & { type: Type }) => void;
} = {
  loadStarted: startLoad,
  loaded: endLoad,
  loadFailed: (step, { reason = "" }) => failLoad(step, `Load error: ${reason}`),
  loadTimedOut: (step) => failLoad(step, `Load timed out: ${step.state.lastUrl}`),
  renderLost: handleRenderLost,
  navigated: (step, { url }) => handleNavigated(step, url),
  leaving: (step, { url }) => handleLeaving(step, url),
  message: (step, { text, from }) => handleMessage(step, text, from),
  openingTimedOut: (step, { id }) => timeOutOpening(step, id),
  openingFailed: failOpening,
  handoffTimedOut: (step, { attemptId }) => {
    const { handoff } = step.state;
    // A timer can outlive its attempt, so its ID must match the current one. An in-place handoff
    // that the page has applied no longer times out.
    const isWaiting = handoff?.attemptId === attemptId && !(handoff.inPlace && handoff.isApplied);
    if (isWaiting) failHandoff(step);
  },
  walletChanged: (step) => {
    // Must come first. `handleReturn` stops at a result that is still there, but goes on with its
    // cleanup if `handleResult` has just dropped it.
    handleResult(step);
    handleReturn(step);
  },
  focused: handleReturn,
  covered: handleCovered,
  online: handleOnline,
  retry,
  checkOrder,
};

export function stepShop(
  state: ShopState,
  event: ShopEvent,
  facts: ShopFacts,
): { state: ShopState; effects: readonly ShopEffect[] } {
  const step = new ShopStep(state, facts);
  // TypeScript can't tell that the handler found under `event.type` accepts this very event, hence
  // the cast. The type of `HANDLERS` ensures that it does.
  const handle = HANDLERS[event.type] as (on: ShopStep, of: ShopEvent) => void;
  handle(step, event);
  // The step itself serves as the return value, as it has both members. The `state` passed in
  // isn't modified, because `change` replaces the object.
  return step;
}
