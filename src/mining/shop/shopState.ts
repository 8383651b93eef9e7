// The state of the miner shop's checkout page, the events that can change it, and the side effects of a step.
import type { ReviewParams } from "@/payments/checkout/reviewParams";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import { secureOriginOf } from "@/payments/checkoutUrl";
import type { MerchantPayRequest, MiningPaymentResult } from "@/user/useMiningPaymentStore";
import type { MerchantPageHandoff } from "./handoff";

/** A pay request that was passed to the payment screens. */
export type CheckoutOpening = {
  id: number;
  request: MerchantPayRequest;
  pageUrl: string;
  leftCheckout: boolean;
};

type Handoff = MerchantPageHandoff & { inPlace: boolean; isApplied: boolean; hasFailed: boolean };

export type ShopState = {
  checkoutUrl: string;
  /** The only trusted origin. Without it, no page is loaded. */
  origin: string | undefined;
  /** What the web view shows. A different `instance` creates a new web view. */
  page: { url: string; instance: number };
  lastUrl: string;
  isLoading: boolean;
  /** Changes with each load, which restarts its time limit. */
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

/** What the wallet knows at the time of a step. */
export type ShopFacts = {
  /** No other screen covers the shop. */
  isOnTop: boolean;
  areRecordsLoaded: boolean;
  records: readonly MerchantPaymentRecovery[];
  /** Returns the current account's payment record for an order. */
  recoveryOf: (request: MerchantPayRequest) => MerchantPaymentRecovery | undefined;
  latestRecovery: MerchantPaymentRecovery | undefined;
  networkMode: string;
  accountAddress: string | undefined;
  language: string;
  pendingRequest: MerchantPayRequest | null;
  successResult: MiningPaymentResult | null;
  /** "unknown": the account's token list was requested, but isn't available. */
  tokens: readonly Token[] | "unknown";
  newAttemptId: () => string;
};

export type ShopEvent =
  | { type: "loadStarted" | "loaded" | "loadTimedOut" | "renderLost" }
  | { type: "loadFailed"; reason?: string }
  | { type: "navigated"; url: string }
  /** The page wants to go to another origin. */
  | { type: "leaving"; url: string }
  | { type: "message"; text: string; from: string }
  | { type: "openingTimedOut"; id: number }
  | { type: "openingFailed" }
  | { type: "handoffTimedOut"; attemptId: string }
  /** A payment's result, the account, the network, or the loading state of the records has changed. */
  | { type: "walletChanged" }
  | { type: "focused" | "covered" | "online" | "retry" | "checkOrder" };

/** The side effects of a step. */
export type ShopEffect =
  | { do: "setPending"; request: MerchantPayRequest | null }
  | { do: "setResult"; result: null }
  | { do: "markReady"; txHash: string }
  | { do: "pay"; way: ReviewParams }
  | { do: "showMissingToken" }
  | { do: "submit"; handoff: MerchantPageHandoff }
  | { do: "reload" }
  | { do: "openOutside"; url: string }
  | { do: "warn"; text: string };

export const accountKeyOf = ({
  networkMode,
  accountAddress = "",
}: Pick<ShopFacts, "networkMode" | "accountAddress">): string => `${networkMode}:${accountAddress}`;

export function createShopState(
  checkoutUrl: string,
  origin: string | undefined,
  accountKey: string,
): ShopState {
  return {
    checkoutUrl,
    origin,
    page: { url: checkoutUrl, instance: 0 },
    lastUrl: checkoutUrl,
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

/** A step in progress. Whatever runs later in the same step sees its earlier changes. */
export class ShopStep {
  readonly effects: ShopEffect[] = [];

  constructor(
    public state: ShopState,
    public facts: ShopFacts,
  ) {}

  change(members: Partial<ShopState>) {
    this.state = { ...this.state, ...members };
  }

  setPending(request: MerchantPayRequest | null) {
    this.facts = { ...this.facts, pendingRequest: request };
    this.effects.push({ do: "setPending", request });
  }

  dropResult() {
    this.facts = { ...this.facts, successResult: null };
    this.effects.push({ do: "setResult", result: null });
  }

  isOfShop(url: string): boolean {
    return this.state.origin !== undefined && secureOriginOf(url) === this.state.origin;
  }
}
