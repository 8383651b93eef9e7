/*
 * Takes the user from an unpaid order to the screen that pays for it. While rendering, the hook
 * judges from the data at hand whether the order looks payable. `run` then reads the order and the
 * currencies afresh, and `findPayment` yields either a route to open or a text that says why not.
 * Orders of the TOVI provider and all others are checked in different ways, but both compare the
 * payer from the render with the current one, since the account can change during the wait.
 */
import { useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useServiceNow } from "@/base/http/useServiceNow";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { toast } from "@/base/toast/toast";
import { useToviPayment } from "@/chain/tokens/useToviPayment";
import type { KeyedText } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useInFront } from "@/ui/navigation/useInFront";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { buyOwnerOf, getPurchaseOptions } from "../buy/buyClient";
import { readOrderNow } from "../buy/orderQueries";
import type { PayOrderDetails } from "../buy/payOrder";
import { payableOrder } from "../buy/paying/payableOrder";
import { isSameWay, wayOfPaying } from "../buy/paying/payer";
import { paymentOfOrder } from "../buy/paying/paymentOfOrder";
import { useBuyPaymentBridgeStore } from "../buy/paying/useBuyPaymentBridgeStore";
import { useBuyPaymentNoteStore } from "../buy/paying/useBuyPaymentNoteStore";
import type { PaymentCurrency } from "../buy/purchaseOptions";
import {
  buildToviPaymentSummary,
  isCurrentToviAccount,
  TOVI_PAYMENT_PROVIDER,
} from "../buy/tovi/toviOrder";
import { useToviBuyPaymentStore } from "../buy/tovi/useToviBuyPaymentStore";

const CHANGED: KeyedText = { key: "trade:detail.paymentChanged" };
const UNAVAILABLE: KeyedText = { key: "trade:form.errors.toviPaymentUnavailable" };

/** Until these stores have loaded, the wallet can't tell whether an order has already been paid. */
const useHaveStoresLoaded = (): boolean =>
  [
    useHasLoaded(useBuyPaymentNoteStore),
    useHasLoaded(useBuyPaymentBridgeStore),
    useHasLoaded(useToviBuyPaymentStore),
  ].every(Boolean);

/**
 * `run` opens the screen that pays for an order, after asking the service whether the order can still be paid. Use this
 * only for an order that isn't already being paid.
 */
export function useContinuePayment(order: PayOrderDetails, currency: PaymentCurrency) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const isInFront = useInFront();
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const haveStoresLoaded = useHaveStoresLoaded();
  const isInTovi = order.paymentProvider === TOVI_PAYMENT_PROVIDER;
  const tovi = useToviPayment(isInTovi);
  // The order can expire while its screen is open.
  const now = useServiceNow(getBuyKelvBaseURL(networkMode), Infinity);
  // The ref blocks a second press at once, while the state below only takes effect with the next
  // render and is there for the caller to display.
  const isRunning = useRef(false);
  const [isBusy, setIsBusy] = useState(false);

  const accountAddress = account?.shortAddress ?? "";
  const payer = { accountName: account?.name ?? "", accountAddress, networkMode };
  // How the payer would pay as of this render. It's kept so that `isSamePayer` can compare it
  // later.
  const way = isInTovi ? undefined : wayOfPaying(payer, currency);
  const params = { orderId: order.id, currency, networkMode, config, isBeingPaid: false, now };
  const { nvt: token, identifier } = tovi;
  // A TOVI order is payable if a payment summary can be built for it. Any other order needs both a
  // way to pay and a positive answer from `payableOrder`. Both checks receive `now`, so the result
  // can change while the screen stays open.
  const isPayable = isInTovi
    ? !!buildToviPaymentSummary(
        order,
        { currency, token, identifier, accountAddress, networkMode, config },
        { now },
      )
    : way !== undefined && payableOrder(order, params) !== undefined;

  // `payer` and `way` belong to the render that created this function. A `run` that is still
  // waiting keeps those values, which is what lets it notice a change.
  const isSamePayer = () =>
    isInTovi ? isCurrentToviAccount(payer) : isSameWay(payer, currency, way);

  /** Returns the screen that pays for the order, or the reason why there isn't one. */
  const findPayment = async () => {
    const owner = buyOwnerOf(account, networkMode);
    // Both requests start together. If either fails, the whole lookup rejects, and `run` turns
    // that into a text.
    const [fresh, { paymentCurrencies }] = await Promise.all([
      readOrderNow(order.id, owner),
      getPurchaseOptions(owner),
    ]);
    const freshCurrency = paymentCurrencies.find(
      ({ id }) => id === fresh.paymentIntentCryptoCurrencyId,
    );
    // Covers three cases: the order's currency is no longer offered, so nothing was found; the
    // order now uses another currency; or the payer has changed. If the page shows currency 3 and
    // the fresh order says 5, the IDs differ and the user is told about the change.
    if (freshCurrency?.id !== currency.id || !isSamePayer()) return { text: CHANGED };
    return paymentOfOrder(fresh, { payer, currency: freshCurrency, tovi });
  };

  const run = async () => {
    // For a TOVI order, a changed account ends the attempt before any request is sent. For other
    // orders, the payer is first compared after the requests.
    if (isRunning.current || (isInTovi && !isSamePayer())) return;
    isRunning.current = true;
    setIsBusy(true);
    // A failure becomes an ordinary result with a text, so the lines that reset the busy state are
    // reached either way.
    const payment = await findPayment().catch((error: unknown) => {
      console.warn("[trade] an order's payment could not be prepared:", error);
      return { text: isInTovi ? UNAVAILABLE : CHANGED };
    });
    // Reset before the check for the front screen, so that the button works again when the user
    // comes back.
    isRunning.current = false;
    setIsBusy(false);
    // If the user has moved on in the meantime, don't pull them back.
    if (!isInFront()) return;
    // A text from the lookup takes precedence. Otherwise the payer is compared once more, because
    // the account may have changed while the payment was being prepared.
    const problem = "text" in payment ? payment.text : isSamePayer() ? undefined : CHANGED;
    if (problem) {
      const text1 = t(problem.key, problem.values);
      toast.show({ type: "warning", position: "bottom", text1 });
    } else if ("route" in payment) {
      // Both branches make the same call. The comparison narrows the type, so that each route is
      // matched with its own params.
      if (payment.route === "nvtSendSummary") navigation.navigate(payment.route, payment.params);
      else navigation.navigate(payment.route, payment.params);
    }
  };

  // `run` doesn't check `isPayable` itself, so the caller has to do that before offering the
  // payment.
  return { isPayable: haveStoresLoaded && isPayable, isBusy, run };
}
