// The miner shop's checkout page as the wallet sees it: one pure step from state to state, for all that the page, the
// payment screens, the clock and the user do. It promises: only a page of the shop's own origin is heard; one order is
// handed to the payment screens at a time, and none while a payment is being given back; an order that has a record is
// never paid again, but shown as it is.
import { fieldsOf } from "@/base/answers/fieldsOf";
import type {
  MerchantPayRequest,
  MiningPaymentResult,
} from "@/contacts/scanning/useMiningPaymentStore";
import { privateOriginOf } from "@/payments/checkoutUrl";
import { orderWay, type OrderWay } from "@/payments/checkout/orderWay";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import {
  createMerchantPageHandoff,
  isMerchantHintApplied,
  isMerchantHintRejected,
  isMerchantPageReady,
  matchesMerchantDocument,
  type MerchantPageHandoff,
} from "./handoff";
import { parsePayRequest } from "./payRequest";

/** A pay request on its way to the payment screens. */
export type CheckoutOpening = {
  id: number;
  request: MerchantPayRequest;
  pageUrl: string;
  leftCheckout: boolean;
};

type Handoff = MerchantPageHandoff & { inPlace: boolean; isApplied: boolean; hasFailed: boolean };

export type ShopState = {
  checkoutUrl: string;
  /** The one origin that is trusted; without it nothing is shown. */
  origin: string | undefined;
  /** What the view shows. Another `instance` is a fresh view. */
  page: { address: string; instance: number };
  lastAddress: string;
  isLoading: boolean;
  /** Changes with each load, and its time limit begins anew. */
  loadTurn: number;
  hasError: boolean;
  isPageReady: boolean;
  hasLoadFailed: boolean;
  reloadsOnReturn: boolean;
  isRenderLost: boolean;
  activeRecovery: MerchantPaymentRecovery | undefined;
  opening: CheckoutOpening | undefined;
  openings: number;
  handledResult: string;
  accountKey: string;
  handoff: Handoff | undefined;
};

type Token = { identifier: string; symbol: string };

/** What the wallet knows at the moment of a step. */
export type ShopFacts = {
  /** Nothing lies over the shop. */
  isOnTop: boolean;
  areRecordsLoaded: boolean;
  records: readonly MerchantPaymentRecovery[];
  /** Of this order and the current account. */
  recoveryOf: (request: MerchantPayRequest) => MerchantPaymentRecovery | undefined;
  latestRecovery: MerchantPaymentRecovery | undefined;
  networkMode: string;
  accountAddress: string | undefined;
  language: string;
  pendingRequest: MerchantPayRequest | null;
  successResult: MiningPaymentResult | null;
  /** "unknown": the account's list has been asked for, and there is no answer. */
  tokens: readonly Token[] | "unknown";
  newAttemptId: () => string;
};

export type ShopEvent =
  | { type: "loadStarted" | "loaded" | "loadTimedOut" | "renderLost" }
  | { type: "loadFailed"; reason?: string }
  | { type: "navigated"; address: string }
  /** The page wants to go to another origin. */
  | { type: "leaving"; address: string }
  | { type: "message"; text: string; from: string }
  | { type: "openingTimedOut"; id: number }
  | { type: "openingFailed" }
  | { type: "handoffTimedOut"; attemptId: string }
  /** A payment's result, the account, the network, or the loading of the records. */
  | { type: "walletChanged" }
  | { type: "focused" | "covered" | "online" | "retry" | "checkOrder" };

/** What is to be done besides. */
export type ShopOrder =
  | { do: "setPending"; request: MerchantPayRequest | null }
  | { do: "setResult"; result: null }
  | { do: "markReady"; txHash: string }
  | { do: "pay"; way: OrderWay }
  | { do: "showMissingToken" }
  | { do: "submit"; handoff: MerchantPageHandoff }
  | { do: "reload" }
  | { do: "openOutside"; address: string }
  | { do: "warn"; text: string };

export const accountKeyOf = ({
  networkMode,
  accountAddress = "",
}: Pick<ShopFacts, "networkMode" | "accountAddress">): string => `${networkMode}:${accountAddress}`;

export function openShop(
  checkoutUrl: string,
  origin: string | undefined,
  accountKey: string,
): ShopState {
  return {
    checkoutUrl,
    origin,
    page: { address: checkoutUrl, instance: 0 },
    lastAddress: checkoutUrl,
    isLoading: origin !== undefined,
    loadTurn: 0,
    hasError: origin === undefined,
    isPageReady: false,
    hasLoadFailed: false,
    reloadsOnReturn: false,
    isRenderLost: false,
    activeRecovery: undefined,
    opening: undefined,
    openings: 0,
    handledResult: "",
    accountKey,
    handoff: undefined,
  };
}

const BLANK = "about:blank";
const pathOf = (address: string) => (URL.canParse(address) ? new URL(address).pathname : undefined);

/** One step in the making: what it changes is seen by what follows in it. */
class Step {
  readonly orders: ShopOrder[] = [];

  constructor(
    public state: ShopState,
    private facts: ShopFacts,
  ) {}

  private change(members: Partial<ShopState>) {
    this.state = { ...this.state, ...members };
  }

  private setPending(request: MerchantPayRequest | null) {
    this.facts = { ...this.facts, pendingRequest: request };
    this.orders.push({ do: "setPending", request });
  }

  private dropResult() {
    this.facts = { ...this.facts, successResult: null };
    this.orders.push({ do: "setResult", result: null });
  }

  private isOfShop(address: string): boolean {
    return this.state.origin !== undefined && privateOriginOf(address) === this.state.origin;
  }

  // Loading

  startLoad() {
    this.change({
      isPageReady: false,
      hasLoadFailed: false,
      isLoading: true,
      hasError: false,
      loadTurn: this.state.loadTurn + 1,
    });
  }

  private loadPage(address: string, recreate = true) {
    const { page, isRenderLost } = this.state;
    const instance = page.instance + (recreate || isRenderLost ? 1 : 0);
    this.change({
      reloadsOnReturn: false,
      isRenderLost: false,
      lastAddress: address,
      page: { address, instance },
    });
    this.startLoad();
  }

  endLoad() {
    const { hasLoadFailed, isRenderLost, reloadsOnReturn } = this.state;
    this.change({
      isPageReady: !hasLoadFailed && !isRenderLost,
      reloadsOnReturn: hasLoadFailed && reloadsOnReturn,
      isLoading: false,
    });
  }

  private block() {
    this.change({
      isPageReady: false,
      hasLoadFailed: true,
      reloadsOnReturn: true,
      isLoading: false,
      hasError: true,
    });
  }

  failLoad(warning: string) {
    this.orders.push({ do: "warn", text: warning });
    this.block();
    this.failHandoff();
  }

  navigated(address: string) {
    if (address === BLANK) {
      this.change({ isPageReady: false, hasLoadFailed: true, reloadsOnReturn: true });
    }
    const { opening, handoff } = this.state;
    if (!opening && this.isOfShop(address)) {
      const attempt = new URL(address).searchParams.get("app_return_attempt");
      if (!handoff || attempt === handoff.attemptId) this.change({ lastAddress: address });
    }
    if (this.state.opening?.leftCheckout) this.settleReturn();
  }

  leave(address: string) {
    const { isPageReady, handoff, opening } = this.state;
    if (isPageReady && !handoff && !opening && this.facts.isOnTop) {
      this.orders.push({ do: "openOutside", address });
      return;
    }
    this.orders.push({ do: "warn", text: `Blocked navigation: ${address}` });
    this.block();
  }

  loseRender() {
    this.orders.push({ do: "warn", text: `Render process terminated: ${this.state.lastAddress}` });
    this.change({ isPageReady: false, isRenderLost: true, reloadsOnReturn: true });
    if (!this.state.opening && this.facts.isOnTop) this.retry();
  }

  comeOnline() {
    const { opening, hasError } = this.state;
    if (this.facts.isOnTop && !opening && hasError) this.retry();
  }

  retry() {
    const { handoff, activeRecovery, lastAddress, origin } = this.state;
    if (!origin) return;
    const record = handoff?.record ?? activeRecovery;
    const isItsPage =
      record &&
      privateOriginOf(lastAddress) === record.request.merchantOrigin &&
      pathOf(lastAddress) === pathOf(record.request.returnUrl);
    if (record && (handoff || isItsPage)) this.handOff(record, true, true);
    else this.loadPage(lastAddress);
  }

  // Giving a payment back to the page

  handOff(record: MerchantPaymentRecovery, recreate = false, byReload = false) {
    const { language, newAttemptId } = this.facts;
    const attempt = createMerchantPageHandoff(record, language, newAttemptId());
    const { opening, lastAddress, isPageReady, isRenderLost } = this.state;
    const address = opening?.pageUrl ?? lastAddress;
    const inPlace =
      !byReload && !isRenderLost && isPageReady && matchesMerchantDocument(address, attempt);
    this.change({
      activeRecovery: record,
      hasError: false,
      handoff: { ...attempt, inPlace, isApplied: false, hasFailed: false },
    });
    if (inPlace) {
      this.orders.push({ do: "submit", handoff: attempt });
      return;
    }
    this.loadPage(attempt.url, recreate);
    this.orders.push({ do: "markReady", txHash: record.txHash });
  }

  failHandoff() {
    const { handoff } = this.state;
    if (!handoff || handoff.hasFailed) return;
    this.change({ handoff: { ...handoff, hasFailed: true } });
    if (!this.isOfAccount(handoff.record)) return;
    if (handoff.inPlace) this.handOff(handoff.record, false, true);
    else this.change({ hasError: true, isLoading: false });
  }

  private isOfAccount({ accountAddress, request }: MerchantPaymentRecovery): boolean {
    return (
      accountAddress === this.facts.accountAddress && request.networkMode === this.facts.networkMode
    );
  }

  /** Whether it was an answer to the payment that is being given back. */
  private hearAnswer(message: unknown, from: string): boolean {
    const { handoff, origin } = this.state;
    if (!handoff || !this.isOfAccount(handoff.record)) return false;
    if (handoff.record.request.merchantOrigin !== origin) return false;
    const { txHash } = handoff.record;
    if (isMerchantHintApplied(message, from, handoff)) {
      this.change({ handoff: { ...handoff, isApplied: true, hasFailed: false } });
      this.orders.push({ do: "markReady", txHash });
      return true;
    }
    if (!handoff.isApplied && isMerchantHintRejected(message, from, handoff)) {
      this.failHandoff();
      return true;
    }
    if (!isMerchantPageReady(message, from, handoff)) return false;
    this.change({ handoff: undefined, hasError: false, isLoading: false });
    this.orders.push({ do: "markReady", txHash });
    if (this.facts.isOnTop) this.dropResult();
    return true;
  }

  // What the page says

  hear(text: string, from: string) {
    let message: unknown;
    try {
      message = JSON.parse(text);
    } catch {
      return;
    }
    if (this.hearAnswer(message, from)) return;
    const { type, url } = fieldsOf(message);
    if (type === "WEBVIEW_DIAGNOSTIC") {
      this.orders.push({ do: "warn", text: `JavaScript error: ${text}` });
    } else if (type === "CHECKOUT_HISTORY_RETURN") {
      this.stepBack(url);
    } else {
      this.takeRequest(message, from);
    }
  }

  private stepBack(url: unknown) {
    const { handoff } = this.state;
    const isMeant = typeof url === "string" && this.isOfShop(url) && pathOf(url) === "/checkout";
    if (!isMeant || handoff || this.facts.successResult) return;
    this.change({ lastAddress: url });
    this.startLoad();
    this.orders.push({ do: "reload" });
  }

  private takeRequest(message: unknown, from: string) {
    const asked = parsePayRequest(message);
    const { origin } = this.state;
    const { isOnTop, successResult, networkMode, accountAddress } = this.facts;
    if (!asked || !origin || !isOnTop || this.state.handoff || successResult) return;
    if (this.state.opening?.leftCheckout) this.settleReturn();
    if (this.state.opening) return;
    if (!this.isOfShop(from) || !this.isOfShop(asked.returnUrl)) return;
    const request = { ...asked, merchantOrigin: origin, networkMode, accountAddress };
    if (!this.facts.areRecordsLoaded) return;
    this.change({ isPageReady: true, isLoading: false });

    const recovery = this.facts.recoveryOf(request);
    if (recovery) {
      this.handOff(recovery);
      return;
    }
    const id = this.state.openings + 1;
    this.change({
      activeRecovery: undefined,
      lastAddress: from,
      openings: id,
      opening: { id, request, pageUrl: from, leftCheckout: false },
    });
    this.setPending(request);
    this.openPayment(request);
  }

  private openPayment(request: MerchantPayRequest) {
    const { tokenName, identifier } = request;
    const pay = (asset: Parameters<typeof orderWay>[1]) =>
      this.orders.push({ do: "pay", way: orderWay(request, asset) });
    if (tokenName === "KELV") return pay({ tokenName });
    const { tokens } = this.facts;
    // The review reads the token itself. A list that hangs must not tell the buyer that he has none.
    if (tokens === "unknown") return pay({ tokenName, identifier });
    const [wantedId, wantedName] = [identifier?.toLowerCase(), tokenName.toLowerCase()];
    const token =
      (wantedId && tokens.find((held) => held.identifier.toLowerCase() === wantedId)) ||
      tokens.find(({ symbol }) => symbol.toLowerCase() === wantedName);
    if (token) return pay({ tokenName: token.symbol, identifier: token.identifier });
    const name = identifier ? `identifier=${identifier}` : `symbol=${tokenName.toUpperCase()}`;
    this.orders.push(
      { do: "warn", text: `No NVT matching ${name} in this account` },
      { do: "showMissingToken" },
    );
    return undefined;
  }

  /** The payment screen has not opened in time. */
  timeOutOpening(id: number) {
    if (this.facts.isOnTop && this.state.opening?.id === id) this.failOpening();
  }

  failOpening() {
    const { opening } = this.state;
    if (!opening) return;
    this.change({ opening: undefined, hasError: true });
    if (this.facts.pendingRequest === opening.request) this.setPending(null);
  }

  // Back from the payment screens

  cover() {
    const { opening } = this.state;
    if (opening) this.change({ opening: { ...opening, leftCheckout: true } });
  }

  settleReturn() {
    const { areRecordsLoaded, isOnTop, successResult, pendingRequest } = this.facts;
    if (!areRecordsLoaded || !isOnTop) return;
    const accountKey = accountKeyOf(this.facts);
    const { opening, reloadsOnReturn, isRenderLost, lastAddress, checkoutUrl } = this.state;
    this.change({ opening: undefined });
    if (accountKey !== this.state.accountKey) {
      this.change({ accountKey, handoff: undefined, activeRecovery: undefined });
      this.setPending(null);
      this.dropResult();
      if (this.state.origin) this.loadPage(checkoutUrl);
      return;
    }
    if (successResult) {
      if (successResult.returnPageReady) this.dropResult();
      return;
    }
    if (pendingRequest && (!opening || opening.request === pendingRequest)) this.setPending(null);
    if (reloadsOnReturn || isRenderLost) this.loadPage(opening?.pageUrl ?? lastAddress);
  }

  /** Also while the payment screens cover the shop: the page is to be ready when they go. */
  takeResult() {
    const { successResult: result, areRecordsLoaded, records, networkMode } = this.facts;
    if (!result) {
      this.change({ handledResult: "" });
      return;
    }
    const { accountAddress = "" } = this.facts;
    const { txHash, returnUrl } = result;
    const key = JSON.stringify([txHash, returnUrl, networkMode, accountAddress]);
    if (!areRecordsLoaded || key === this.state.handledResult) return;
    const known = records.filter((record) => txHash && record.txHash === txHash);
    const record = known.find(
      (one) => this.isOfAccount(one) && one.request.merchantOrigin === this.state.origin,
    );
    if (!this.isOfShop(returnUrl) || (known.length > 0 && !record)) {
      this.dropResult();
      return;
    }
    this.change({ handledResult: key });
    if (record) {
      this.handOff(record);
    } else {
      const address = new URL(returnUrl);
      if (txHash) address.searchParams.set("nvt_tx", txHash);
      this.loadPage(address.href);
      this.orders.push({ do: "markReady", txHash });
    }
    this.change({ opening: undefined });
  }

  checkOrder() {
    const { latestRecovery } = this.facts;
    if (latestRecovery) this.handOff(latestRecovery);
  }
}

const HANDLERS: {
  [Type in ShopEvent["type"]]: (step: Step, event: ShopEvent & { type: Type }) => void;
} = {
  loadStarted: (step) => step.startLoad(),
  loaded: (step) => step.endLoad(),
  loadFailed: (step, { reason = "" }) => step.failLoad(`Load error: ${reason}`),
  loadTimedOut: (step) => step.failLoad(`Load timed out: ${step.state.lastAddress}`),
  renderLost: (step) => step.loseRender(),
  navigated: (step, { address }) => step.navigated(address),
  leaving: (step, { address }) => step.leave(address),
  message: (step, { text, from }) => step.hear(text, from),
  openingTimedOut: (step, { id }) => step.timeOutOpening(id),
  openingFailed: (step) => step.failOpening(),
  handoffTimedOut: (step, { attemptId }) => {
    const { handoff } = step.state;
    const isWaiting = handoff?.attemptId === attemptId && !(handoff.inPlace && handoff.isApplied);
    if (isWaiting) step.failHandoff();
  },
  walletChanged: (step) => {
    step.takeResult();
    step.settleReturn();
  },
  focused: (step) => step.settleReturn(),
  covered: (step) => step.cover(),
  online: (step) => step.comeOnline(),
  retry: (step) => step.retry(),
  checkOrder: (step) => step.checkOrder(),
};

export function stepShop(
  state: ShopState,
  event: ShopEvent,
  facts: ShopFacts,
): { state: ShopState; orders: readonly ShopOrder[] } {
  const step = new Step(state, facts);
  const handle = HANDLERS[event.type] as (on: Step, of: ShopEvent) => void;
  handle(step, event);
  return step;
}
