import { useEffect, useState } from "react";
import { useSendProgressStore } from "@/chain/payment/confirm/useSendProgressStore";
import {
  parsePaymentDeepLink,
  PAYMENT_LINK_PREFIX,
  type PaymentDeepLinkRequest,
} from "@/contacts/scanning/paymentLink";
import { paymentReviewRoutes } from "@/payments/screens/routes";
import { links } from "@/platform/deepLinks";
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
  let held: PaymentDeepLinkRequest | null = null;
  const flush = () => {
    if (!held || !canOpen()) return;
    const request = held;
    held = null;
    // It must not inherit an order of the checkout page.
    useMiningPaymentStore.getState().clear();
    navigationRef.navigate("paymentSend", request);
  };
  const take = (link: string | undefined) => {
    if (!link?.startsWith(PAYMENT_LINK_PREFIX)) return;
    held = parsePaymentDeepLink(link);
    if (held) paymentReviewRoutes.paymentSend.component.preload();
    flush();
  };

  const watch = () => {
    let isListening = true;
    let hasHeard = false;
    links.launchLink().then(
      (link) => {
        if (isListening && !hasHeard) take(link);
      },
      () => undefined,
    );
    // The end of a payment leads to its result first, and the review opens over that.
    const flushLater = () => void setTimeout(flush);
    const ends = [
      links.onLink((link) => {
        hasHeard = true;
        take(link);
      }),
      useSendProgressStore.subscribe(flushLater),
      navigationRef.addListener("state", flushLater),
    ];
    return () => {
      isListening = false;
      held = null;
      for (const end of ends) end();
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
