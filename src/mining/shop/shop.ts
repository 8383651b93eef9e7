// The miner shop's checkout page as the wallet sees it: one pure step from state to state, for all that the page, the
// payment screens, the clock and the user do. It promises: only a page of the shop's own origin is heard; one order is
// handed to the payment screens at a time, and none while a payment is being given back; an order that has a record is
// never paid again, but shown as it is.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { secureOriginOf } from "@/payments/checkoutUrl";
import { failHandoff, handOff, hearAnswer } from "./giveBack";
import { block, endLoad, loadPage, startLoad } from "./pageLoad";
import { cover, settleReturn, takeResult } from "./paymentReturn";
import {
  type ShopEvent,
  type ShopFacts,
  type ShopEffect,
  type ShopState,
  ShopStep,
} from "./shopState";
import { failOpening, takeRequest, timeOutOpening } from "./takeOrder";

const BLANK = "about:blank";
const pathOf = (address: string) => (URL.canParse(address) ? new URL(address).pathname : undefined);

function failLoad(step: ShopStep, warning: string) {
  step.effects.push({ do: "warn", text: warning });
  block(step);
  failHandoff(step);
}

function navigated(step: ShopStep, address: string) {
  if (address === BLANK) {
    step.change({ isPageReady: false, hasLoadFailed: true, reloadsOnReturn: true });
  }
  const { opening, handoff } = step.state;
  if (!opening && step.isOfShop(address)) {
    const attempt = new URL(address).searchParams.get("app_return_attempt");
    if (!handoff || attempt === handoff.attemptId) step.change({ lastAddress: address });
  }
  if (step.state.opening?.leftCheckout) settleReturn(step);
}

function leave(step: ShopStep, address: string) {
  const { isPageReady, handoff, opening } = step.state;
  if (isPageReady && !handoff && !opening && step.facts.isOnTop) {
    step.effects.push({ do: "openOutside", address });
    return;
  }
  step.effects.push({ do: "warn", text: `Blocked navigation: ${address}` });
  block(step);
}

function loseRender(step: ShopStep) {
  step.effects.push({ do: "warn", text: `Render process terminated: ${step.state.lastAddress}` });
  step.change({ isPageReady: false, isRenderLost: true, reloadsOnReturn: true });
  if (!step.state.opening && step.facts.isOnTop) retry(step);
}

function comeOnline(step: ShopStep) {
  const { opening, hasError } = step.state;
  if (step.facts.isOnTop && !opening && hasError) retry(step);
}

function retry(step: ShopStep) {
  const { handoff, activeRecovery, lastAddress, origin } = step.state;
  if (!origin) return;
  const record = handoff?.record ?? activeRecovery;
  const isItsPage =
    record &&
    secureOriginOf(lastAddress) === record.request.merchantOrigin &&
    pathOf(lastAddress) === pathOf(record.request.returnUrl);
  if (record && (handoff || isItsPage)) handOff(step, record, true, true);
  else loadPage(step, lastAddress);
}

function hear(step: ShopStep, text: string, from: string) {
  let message: unknown;
  try {
    message = JSON.parse(text);
  } catch {
    return;
  }
  if (hearAnswer(step, message, from)) return;
  const { type, url } = fieldsOf(message);
  if (type === "WEBVIEW_DIAGNOSTIC") {
    step.effects.push({ do: "warn", text: `JavaScript error: ${text}` });
  } else if (type === "CHECKOUT_HISTORY_RETURN") {
    stepBack(step, url);
  } else {
    takeRequest(step, message, from);
  }
}

function stepBack(step: ShopStep, url: unknown) {
  const { handoff } = step.state;
  const isMeant = typeof url === "string" && step.isOfShop(url) && pathOf(url) === "/checkout";
  if (!isMeant || handoff || step.facts.successResult) return;
  step.change({ lastAddress: url });
  startLoad(step);
  step.effects.push({ do: "reload" });
}

function checkOrder(step: ShopStep) {
  const { latestRecovery } = step.facts;
  if (latestRecovery) handOff(step, latestRecovery);
}

const HANDLERS: {
  [Type in ShopEvent["type"]]: (step: ShopStep, event: ShopEvent & { type: Type }) => void;
} = {
  loadStarted: startLoad,
  loaded: endLoad,
  loadFailed: (step, { reason = "" }) => failLoad(step, `Load error: ${reason}`),
  loadTimedOut: (step) => failLoad(step, `Load timed out: ${step.state.lastAddress}`),
  renderLost: loseRender,
  navigated: (step, { address }) => navigated(step, address),
  leaving: (step, { address }) => leave(step, address),
  message: (step, { text, from }) => hear(step, text, from),
  openingTimedOut: (step, { id }) => timeOutOpening(step, id),
  openingFailed: failOpening,
  handoffTimedOut: (step, { attemptId }) => {
    const { handoff } = step.state;
    const isWaiting = handoff?.attemptId === attemptId && !(handoff.inPlace && handoff.isApplied);
    if (isWaiting) failHandoff(step);
  },
  walletChanged: (step) => {
    takeResult(step);
    settleReturn(step);
  },
  focused: settleReturn,
  covered: cover,
  online: comeOnline,
  retry,
  checkOrder,
};

export function stepShop(
  state: ShopState,
  event: ShopEvent,
  facts: ShopFacts,
): { state: ShopState; effects: readonly ShopEffect[] } {
  const step = new ShopStep(state, facts);
  const handle = HANDLERS[event.type] as (on: ShopStep, of: ShopEvent) => void;
  handle(step, event);
  return step;
}
