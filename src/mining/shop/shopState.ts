// What the wallet knows of the miner shop's checkout page, what can happen to it, and what one step may change.
import type { ReviewParams } from "@/payments/checkout/reviewParams";
import type { MerchantPaymentRecovery } from "@/payments/checkout/recovery";
import { secureOriginOf } from "@/payments/checkoutUrl";
import type { MerchantPayRequest, MiningPaymentResult } from "@/user/useMiningPaymentStore";
import type { MerchantPageHandoff } from "./handoff";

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
  lastUrl: string;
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
export type ShopEffect =
  | { do: "setPending"; request: MerchantPayRequest | null }
  | { do: "setResult"; result: null }
  | { do: "markReady"; txHash: string }
  | { do: "pay"; way: ReviewParams }
  | { do: "showMissingToken" }
  | { do: "submit"; handoff: MerchantPageHandoff }
  | { do: "reload" }
  | { do: "openOutside"; address: string }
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
    page: { address: checkoutUrl, instance: 0 },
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

/** One step in the making: what it changes is seen by what follows in it. */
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
