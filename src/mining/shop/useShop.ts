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
import { outsideLinks } from "@/platform/outsideLinks";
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
  openShop,
  type ShopEvent,
  type ShopFacts,
  type ShopEffect,
  type ShopState,
} from "./shopState";

const LIMITS_MS = { load: 30_000, opening: 4000, inPlace: 3000, byReload: 30_000 };

const { persist } = useMerchantPaymentRecoveryStore;
export const useAreRecordsLoaded = (): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);

const whoPays = () => ({
  networkMode: useUserStore.getState().currentAccountNetworkMode,
  accountAddress: currentMerchantAccount(),
});

function firstState(url: string | undefined): ShopState {
  const configured = useServerConfigStore.getState().serverConfig?.miningPurchaseUrl;
  const address = resolveMiningCheckoutUrl(configured, url);
  const origin = secureOriginOf(address);
  // A page of the wallet's own origin could read its keys.
  return openShop(address, origin === appOrigin ? undefined : origin, accountKeyOf(whoPays()));
}

type Outside = {
  facts: (origin: string | undefined) => ShopFacts;
  carryOut: (order: ShopEffect) => void;
};

/** Events are taken one by one, also those that carrying out the orders of another one brings. */
function runShop(first: ShopState) {
  let state = first;
  let outside: Outside | undefined;
  let isBusy = false;
  const waiting: ShopEvent[] = [];
  const listeners = new Set<() => void>();
  const send = (event: ShopEvent) => {
    waiting.push(event);
    if (isBusy || !outside) return;
    isBusy = true;
    try {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        const step = stepShop(state, next, outside.facts(state.origin));
        state = step.state;
        for (const listener of listeners) listener();
        step.effects.forEach(outside.carryOut);
      }
    } finally {
      isBusy = false;
    }
  };
  return {
    send,
    /** What the steps know and do, as of the last time that the screen was drawn. */
    use: (next: Outside) => {
      outside = next;
    },
    read: () => state,
    onChange: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

type Tokens = ShopFacts["tokens"];

/** The tokens as last read. What is not asked for at all counts as none. */
function useHeldTokens(): Tokens {
  const { data, fetchStatus, isError } = useNVTList();
  if (data) return data.NVTs.map(({ identifier, symbol = "" }) => ({ identifier, symbol }));
  return isError || fetchStatus !== "idle" ? "unknown" : [];
}

/** The checkout page's state, and the way to tell it what happens. */
export function useShop(url: string | undefined, view: RefObject<WebPageHandle | null>) {
  const navigation = useNavigation();
  const tokens = useHeldTokens();
  const [shop] = useState(() => runShop(firstState(url)));
  const state = useSyncExternalStore(shop.onChange, shop.read);
  const { send } = shop;

  // Before the view's own effects, which begin to load.
  useLayoutEffect(() => {
    const { setPendingRequest, setSuccessResult, markReturnPageReady } =
      useMiningPaymentStore.getState();
    const carryOut = (order: ShopEffect) => {
      switch (order.do) {
        case "setPending":
          return setPendingRequest(order.request);
        case "setResult":
          return setSuccessResult(null);
        case "markReady":
          return markReturnPageReady(order.txHash);
        case "pay":
          return navigation.navigate("paymentSend", order.way);
        case "showMissingToken":
          return navigation.navigate("miningInsufficientBalance");
        case "submit":
          return view.current?.submit({
            data: submissionDetail(order.handoff),
            script: merchantSubmissionScript(order.handoff),
          });
        case "reload":
          return view.current?.reload();
        case "openOutside":
          return void outsideLinks.open(order.address).catch(() => undefined);
        case "warn":
          return console.warn(`[MiningPurchaseWebView] ${order.text}`);
      }
    };
    shop.use({
      facts: (origin) => {
        const { records } = useMerchantPaymentRecoveryStore.getState();
        const { pendingRequest, successResult } = useMiningPaymentStore.getState();
        return {
          ...whoPays(),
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
      carryOut: (order) => {
        try {
          carryOut(order);
        } catch (failure) {
          if (order.do !== "pay" && order.do !== "showMissingToken") throw failure;
          send({ type: "openingFailed" });
        }
      },
    });
  });

  useWalletChanges(send);
  useTimeLimits(state, send);
  useEffect(() => {
    const ends = [
      navigation.addListener("focus", () => send({ type: "focused" })),
      navigation.addListener("blur", () => send({ type: "covered" })),
    ];
    return () => ends.forEach((end) => end());
  }, [navigation, send]);
  useEffect(() => {
    let wasOffline = reachability.isConnected() === false;
    return reachability.onChange((isConnected) => {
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
  useEffect(
    () => send({ type: "walletChanged" }),
    [send, result, networkMode, address, areRecordsLoaded],
  );
}

function later(send: Send, ms: number, event: ShopEvent) {
  const timer = setTimeout(() => send(event), ms);
  return () => clearTimeout(timer);
}

function useTimeLimits({ isLoading, loadTurn, opening, handoff }: ShopState, send: Send): void {
  useEffect(
    () => (isLoading ? later(send, LIMITS_MS.load, { type: "loadTimedOut" }) : undefined),
    [send, isLoading, loadTurn],
  );
  const id = opening?.id;
  useEffect(
    () => (id ? later(send, LIMITS_MS.opening, { type: "openingTimedOut", id }) : undefined),
    [send, id],
  );
  const { attemptId, inPlace, isApplied } = handoff ?? {};
  useEffect(() => {
    if (!attemptId || (inPlace && isApplied)) return undefined;
    const limit = inPlace ? LIMITS_MS.inPlace : LIMITS_MS.byReload;
    return later(send, limit, { type: "handoffTimedOut", attemptId });
  }, [send, attemptId, inPlace, isApplied]);
}
