import { StackActions, useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { bn, floor } from "@/base/amounts/decimal";
import { useCountdown } from "@/base/async/useCountdown";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { toast } from "@/base/toast/toast";
import { register } from "@/chain/accounts/setup/activationSteps";
import { useTranslation } from "@/i18n/useTranslation";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { notifyOrderCreated, notifyCreateTimeout } from "@/swap/form/orderToasts";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useCreatePayOrder, useGetOrderDetails } from "../orderCalls";
import type { PayOrderDetails } from "../payOrder";
import { isPriceOutOfDate } from "../payOrderErrors";
import { payableOrder, sendParamsOf } from "../paying/payableOrder";
import { isSamePayer, isSameWay } from "../paying/payer";
import { checkout, type CheckoutResult } from "./checkout";
import type { KavoConfirmationParams } from "./routes";
import type { PurchaseTerms } from "./usePurchaseTerms";

/** How many seconds a checkout usually takes. */
export const TIME_LEFT = 3;

/** Runs the checkout and takes the user to the payment. */
export function useKavoCheckout(params: KavoConfirmationParams, terms: PurchaseTerms) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const sheet = useModal(MODAL_NAMES.PAYMENT_CONFIRM);
  const countdown = useCountdown();
  const { mutateAsync: createPayOrder } = useCreatePayOrder("KAVO");
  const { mutateAsync: readOrder } = useGetOrderDetails("KAVO");
  const [isProcessing, setIsProcessing] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  const [order, setOrder] = useState<PayOrderDetails>();
  // These are refs because they must take effect immediately, not only after the next render.
  const isRunning = useRef(false);
  const orderId = useRef<number>(undefined);
  const unmountedRef = useUnmountedRef();

  const payer = { accountName: account?.name, networkMode };
  const finish = (result: CheckoutResult) => {
    setIsProcessing(false);
    if (!isSamePayer(payer)) return;
    if (result.kind === "unanswered") notifyCreateTimeout();
    const isOnlyCreated = unmountedRef.current && (result.kind === "inapp" || result.kind === "qr");
    if (result.kind === "unfinished" || isOnlyCreated) notifyOrderCreated();
    if (unmountedRef.current) return;
    switch (result.kind) {
      case "replaced":
        return toast.show({
          type: "warning",
          position: "bottom",
          text1: t("trade:detail.paymentChanged"),
        });
      case "failed":
        // Refreshes the prices, so that the user can confirm the new amount.
        if (isPriceOutOfDate(result.failure)) void terms.refresh();
        return setFailure(result.failure);
      case "unanswered":
      case "unfinished":
        return navigation.dispatch(StackActions.replace("kavoOrders"));
      case "inapp":
        return navigation.dispatch(StackActions.replace("otherAssetsSend", result.params));
      case "qr":
        setOrder(result.order);
        return sheet.open();
    }
  };

  const run = async () => {
    const { currency, meta, way } = terms;
    if (isRunning.current || !currency || !meta) return;
    // Each visit to the screen creates at most one order.
    if (orderId.current !== undefined) return finish({ kind: "unfinished" });
    const isCurrent = () => isSameWay(payer, currency, way);
    if (!isCurrent()) return;
    isRunning.current = true;
    setFailure(undefined);
    setIsProcessing(true);
    countdown.start(TIME_LEFT);
    const { recipient, validityInSeconds, airdropRecipient } = params;
    const result = await checkout({
      isCurrent,
      register: () =>
        meta.needsAddressRegistration && account?.kelvAddress ? register(account) : undefined,
      create: () =>
        createPayOrder({
          currencyCode: terms.currencyCode,
          cryptoCurrencyId: currency.id,
          cryptoPayAmount: floor(bn(terms.payAmount).shiftedBy(currency.decimals), 0),
          recipient,
          validityInSeconds,
          ...(airdropRecipient && { airdropRecipient }),
        }),
      onCreated: (id) => {
        orderId.current = id;
      },
      read: readOrder,
      paymentOf: (made) => {
        if (way === "outside") return "outside";
        const config = useServerConfigStore.getState().serverConfig;
        const payableParams = {
          orderId: made.id,
          currency,
          networkMode,
          config,
          isBeingPaid: false,
        };
        const payable = payableOrder(made, payableParams);
        return payable && sendParamsOf(payable, payableParams);
      },
    });
    isRunning.current = false;
    finish(result);
  };

  return {
    run,
    isProcessing,
    secondsLeft: countdown.seconds,
    failure,
    dismissFailure: () => setFailure(undefined),
    /** Set if the order has to be paid from an external wallet. */
    order,
  };
}
