import { useEffect, useState } from "react";
import { useSendProgressStore } from "@/chain/payment/confirm/useSendProgressStore";
import {
  parsePaymentDeepLink,
  PAYMENT_LINK_PREFIX,
  type PaymentDeepLinkRequest,
} from "@/contacts/scanning/paymentLink";
import { paymentReviewRoutes } from "@/payments/screens/routes";
import { deepLinks } from "@/platform/deepLinks";
import { navigationRef } from "@/ui/navigationRef";
import { isUpgradeDue } from "@/user/accounts/needsUpgrade";
import { currentAccount } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";

/** There is an account that may pay, and no payment under way that the review would cover. */
const canOpen = (): boolean =>
  navigationRef.isReady() &&
  useSendProgressStore.getState().session === null &&
  navigationRef.getRootState()?.routes.some(({ name }) => name === "home") === true &&
  !isUpgradeDue(currentAccount());

function createLinkOpener() {
  /** The newest one, until it can be opened. */
  let pendingRequest: PaymentDeepLinkRequest | null = null;
  const flush = () => {
    if (!pendingRequest || !canOpen()) return;
    const request = pendingRequest;
    pendingRequest = null;
    // It must not inherit an order of the checkout page.
    useMiningPaymentStore.getState().clear();
    navigationRef.navigate("paymentSend", request);
  };
  const receiveLink = (link: string | undefined) => {
    if (!link?.startsWith(PAYMENT_LINK_PREFIX)) return;
    pendingRequest = parsePaymentDeepLink(link);
    if (pendingRequest) paymentReviewRoutes.paymentSend.component.preload();
    flush();
  };

  const watch = () => {
    let isListening = true;
    let hasHeard = false;
    deepLinks.launchLink().then(
      (link) => {
        if (isListening && !hasHeard) receiveLink(link);
      },
      () => undefined,
    );
    // The end of a payment leads to its result first, and the review opens over that.
    const flushLater = () => void setTimeout(flush);
    const unsubscribers = [
      deepLinks.onLink((link) => {
        hasHeard = true;
        receiveLink(link);
      }),
      useSendProgressStore.subscribe(flushLater),
      navigationRef.addListener("state", flushLater),
    ];
    return () => {
      isListening = false;
      pendingRequest = null;
      for (const unsubscribe of unsubscribers) unsubscribe();
    };
  };
  return { flush, watch };
}

/**
 * Opens the review of each payment link that reaches the wallet, from the splash on. What it gives back opens one that
 * came before there was any screen.
 */
export function usePaymentDeepLinks(): () => void {
  const [{ flush, watch }] = useState(createLinkOpener);
  useEffect(watch, [watch]);
  return flush;
}
