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

/** Whether there's an account that can pay, and no payment in progress that the review would cover. */
const canOpen = (): boolean =>
  navigationRef.isReady() &&
  useSendProgressStore.getState().session === null &&
  navigationRef.getRootState()?.routes.some(({ name }) => name === "home") === true &&
  !isUpgradeDue(currentAccount());

function createLinkOpener() {
  /** The newest payment request, kept until it can be opened. */
  let pendingRequest: PaymentDeepLinkRequest | null = null;
  const flush = () => {
    if (!pendingRequest || !canOpen()) return;
    const request = pendingRequest;
    pendingRequest = null;
    // The payment must not be mistaken for a pending order of the checkout page.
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
    // When a payment ends, its result has to open first, and then the review on top of it.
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
 * Opens the review for each payment link that the wallet receives, even during the splash. Call the returned function
 * once the screens exist, to open a link that arrived before them.
 */
export function usePaymentDeepLinks(): () => void {
  const [{ flush, watch }] = useState(createLinkOpener);
  useEffect(watch, [watch]);
  return flush;
}
