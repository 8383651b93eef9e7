/*
 * Drives the shop's checkout page as a queue of events. `stepShop` gets an event together with
 * facts read at that moment from the stores, the navigation and the token list. It returns the
 * next state, which React reads through a subscription, and effects, which are carried out here as
 * store writes, navigation or commands to the page. Changes of focus, connection, wallet or
 * account and expired time limits come in as events too. Events can't be handled until the layout
 * effect has set the context, which happens before the ordinary effects send their first ones.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useState, useSyncExternalStore, type RefObject } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { randomUuid } from "@/base/encoding/randomUuid";
import { useNVTList } from "@/chain/tokens/tokenQueries";
import { i18n } from "@/i18n/i18n";
import { secureOriginOf, resolveMiningCheckoutUrl } from "@/payments/checkoutUrl";
import {
  currentMerchantAccount,
  getMerchantRecovery,
  latestMerchantRecovery,
  useMerchantPaymentRecoveryStore,
} from "@/payments/checkout/recovery";
import { appOrigin } from "@/platform/appOrigin";
import { externalLinks } from "@/platform/externalLinks";
import { reachability } from "@/platform/reachability";
import type { WebPageHandle } from "@/platform/webPage/types";
import {
  useCurrentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import { merchantSubmissionScript, submissionDetail } from "./pageScripts";
import { stepShop } from "./shop";
import {
  accountKeyOf,
  createShopState,
  type ShopEvent,
  type ShopFacts,
  type ShopEffect,
  type ShopState,
} from "./shopState";

const TIMEOUTS_MS = { load: 30_000, opening: 4000, inPlace: 3000, byReload: 30_000 };

const { persist } = useMerchantPaymentRecoveryStore;
export const useAreRecordsLoaded = (): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);

/**
 * Reads the stores directly instead of taking values from a render, so an event that arrives
 * between an account switch and the next render already sees the new account.
 */
const currentPayer = () => ({
  networkMode: useUserStore.getState().currentAccountNetworkMode,
  accountAddress: currentMerchantAccount(),
});

function initialState(url: string | undefined): ShopState {
  const configured = useServerConfigStore.getState().serverConfig?.miningPurchaseUrl;
  const checkoutUrl = resolveMiningCheckoutUrl(configured, url);
  const origin = secureOriginOf(checkoutUrl);
  // A page with the wallet's own origin could read its keys, so that origin is never trusted.
  return createShopState(
    checkoutUrl,
    origin === appOrigin ? undefined : origin,
    accountKeyOf(currentPayer()),
  );
}

type ShopContext = {
  facts: (origin: string | undefined) => ShopFacts;
  carryOut: (effect: ShopEffect) => void;
};

/** Handles events one at a time, including those that the effects of another event trigger. */
function runShop(first: ShopState) {
  let state = first;
  // Until `use` has been called, `send` only queues. Setting the context doesn't empty the queue;
  // the next `send` does, oldest event first.
  let context: ShopContext | undefined;
  let isBusy = false;
  const waiting: ShopEvent[] = [];
  const listeners = new Set<() => void>();
  const send = (event: ShopEvent) => {
    waiting.push(event);
    // An effect may call `send` while the loop below is running. Its event then just waits its
    // turn, so a step never starts in the middle of another step's effects.
    if (isBusy || !context) return;
    isBusy = true;
    try {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        // The facts are gathered anew for each event, because the effects of the event before may
        // have changed the stores.
        const step = stepShop(state, next, context.facts(state.origin));
        // The new state is stored before listeners and effects run, since both may read it.
        state = step.state;
        for (const listener of listeners) listener();
        step.effects.forEach(context.carryOut);
      }
    } finally {
      // Must also happen when an effect throws. Otherwise the flag would stay set and later events
      // would be queued without being handled.
      isBusy = false;
    }
  };
  return {
    send,
    /** Sets what the steps know and how their effects are carried out. Called after every render. */
    use: (next: ShopContext) => {
      context = next;
    },
    read: () => state,
    onChange: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

type Tokens = ShopFacts["tokens"];

/** The tokens as last loaded. If the list isn't even requested, the account counts as having none. */
function useHeldTokens(): Tokens {
  // Loaded data wins even if a later refresh fails. Without data, a failed, running or paused
  // request gives "unknown", and an idle one without an error gives an empty list.
  const { data, fetchStatus, isError } = useNVTList();
  if (data) return data.NVTs.map(({ identifier, symbol = "" }) => ({ identifier, symbol }));
  return isError || fetchStatus !== "idle" ? "unknown" : [];
}

/** The checkout page's state, and a function to send events to it. */
export function useShop(url: string | undefined, view: RefObject<WebPageHandle | null>) {
  const navigation = useNavigation();
  const tokens = useHeldTokens();
  // The initializer runs once per mount, so a later change of `url` doesn't replace the running
  // shop or its state.
  const [shop] = useState(() => runShop(initialState(url)));
  const state = useSyncExternalStore(shop.onChange, shop.read);
  const { send } = shop;

  // Must run before the web view's own effects, which start to load the page.
  useLayoutEffect(() => {
    const { setPendingRequest, setSuccessResult, markReturnPageReady } =
      useMiningPaymentStore.getState();
    const carryOut = (effect: ShopEffect) => {
      switch (effect.do) {
        case "setPending":
          return setPendingRequest(effect.request);
        case "setResult":
          return setSuccessResult(null);
        case "markReady":
          return markReturnPageReady(effect.txHash);
        case "pay":
          return navigation.navigate("paymentSend", effect.way);
        case "showMissingToken":
          return navigation.navigate("miningInsufficientBalance");
        case "submit":
          return view.current?.submit({
            data: submissionDetail(effect.handoff),
            script: merchantSubmissionScript(effect.handoff),
          });
        case "reload":
          return view.current?.reload();
        case "openOutside":
          return void externalLinks.open(effect.url).catch(() => undefined);
        case "warn":
          return console.warn(`[MiningPurchaseWebView] ${effect.text}`);
      }
    };
    // The effect has no dependency list, so each render replaces the context. This keeps `tokens`,
    // `navigation` and `view` in these closures current, while `send` keeps its identity and
    // doesn't restart the effects that depend on it.
    shop.use({
      facts: (origin) => {
        const { records } = useMerchantPaymentRecoveryStore.getState();
        const { pendingRequest, successResult } = useMiningPaymentStore.getState();
        return {
          ...currentPayer(),
          isOnTop: navigation.isFocused(),
          areRecordsLoaded: persist.hasLoaded(),
          records: Object.values(records),
          recoveryOf: (request) => getMerchantRecovery(request),
          latestRecovery: origin ? latestMerchantRecovery(origin) : undefined,
          language: i18n.language,
          pendingRequest,
          successResult,
          tokens,
          newAttemptId: randomUuid,
        };
      },
      carryOut: (effect) => {
        try {
          carryOut(effect);
        } catch (error) {
          // A failed navigation becomes an event, so that the state can leave the opening phase
          // without waiting for the time limit. The event is queued and handled after the
          // remaining effects of this step. Other errors are passed on.
          if (effect.do !== "pay" && effect.do !== "showMissingToken") throw error;
          send({ type: "openingFailed" });
        }
      },
    });
  });

  useWalletChanges(send);
  useTimeLimits(state, send);
  useEffect(() => {
    const unsubscribers = [
      navigation.addListener("focus", () => send({ type: "focused" })),
      navigation.addListener("blur", () => send({ type: "covered" })),
    ];
    return () => unsubscribers.forEach((stop) => stop());
  }, [navigation, send]);
  useEffect(() => {
    let wasOffline = reachability.isConnected() === false;
    return reachability.onChange((isConnected) => {
      // An unknown connection leaves `wasOffline` as it is. The sequence offline, unknown, online
      // therefore still sends "online", while online, unknown, online sends nothing.
      if (isConnected === undefined) return;
      if (isConnected && wasOffline) send({ type: "online" });
      wasOffline = !isConnected;
    });
  }, [send]);
  useEffect(() => () => useMiningPaymentStore.getState().clear(), []);
  return { state, send };
}

type Send = (event: ShopEvent) => void;

function useWalletChanges(send: Send): void {
  const result = useMiningPaymentStore((state) => state.successResult);
  const networkMode = useCurrentAccountNetworkMode();
  const address = useCurrentAccount()?.shortAddress;
  const areRecordsLoaded = useAreRecordsLoaded();
  // Also runs on mount. The event carries no values, because the step reads the current ones from
  // the facts; the dependencies just decide when to look again.
  useEffect(
    () => send({ type: "walletChanged" }),
    [send, result, networkMode, address, areRecordsLoaded],
  );
}

function sendLater(send: Send, ms: number, event: ShopEvent) {
  const timer = setTimeout(() => send(event), ms);
  return () => clearTimeout(timer);
}

function useTimeLimits({ isLoading, loadTurn, opening, handoff }: ShopState, send: Send): void {
  // `loadTurn` is a dependency so that a new load gets its full 30 seconds even if `isLoading`
  // stays true in between.
  useEffect(
    () => (isLoading ? sendLater(send, TIMEOUTS_MS.load, { type: "loadTimedOut" }) : undefined),
    [send, isLoading, loadTurn],
  );
  // Depends on the ID and not on the object, so a state update that copies `opening` doesn't
  // restart its 4 seconds. The event names the ID too, which tells a late timeout apart from a
  // newer opening.
  const id = opening?.id;
  useEffect(
    () => (id ? sendLater(send, TIMEOUTS_MS.opening, { type: "openingTimedOut", id }) : undefined),
    [send, id],
  );
  const { attemptId, inPlace, isApplied } = handoff ?? {};
  useEffect(() => {
    // A handoff in place has no limit once it's applied. One by reload keeps a limit, and its 30
    // seconds start again when `isApplied` changes.
    if (!attemptId || (inPlace && isApplied)) return undefined;
    const limit = inPlace ? TIMEOUTS_MS.inPlace : TIMEOUTS_MS.byReload;
    return sendLater(send, limit, { type: "handoffTimedOut", attemptId });
  }, [send, attemptId, inPlace, isApplied]);
}
