/*
 * Renders the sheet for a freshly made order, with both sides of the trade on top and the payment
 * details below. It follows the live version of the order while open. It reads its visibility from
 * the shared modal state and can close itself but never opens itself, so whoever makes the order
 * has to open the modal. There are two ways out, and each closes the modal before handing control
 * to the parent.
 */
import { useEffect } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useCatalog, useLiveOrder } from "../orderQueries";
import { OrderConfirmation } from "../orders/OrderConfirmation";
import { OrderDetailsInformation } from "../orders/OrderDetailsInformation";
import { boughtLeg, paidLeg } from "../orders/orderSides";
import type { PayOrderDetails } from "../payOrder";
import type { BuyAssetInfo } from "../purchaseOptions";

type Props = {
  order: PayOrderDetails | undefined;
  /** The bought asset, which the service may have stopped selling in the meantime. */
  asset: BuyAssetInfo;
  /** Called when the user closes the sheet. */
  onLeave: () => void;
  /**
   * Called instead of `onLeave` when the user goes on to the list of orders.
   */
  onOrders: () => void;
};

/** Shows how to pay an order from an external wallet, and then the order's progress. */
export function PaymentSheet({ order: made, asset, onLeave, onOrders }: Props) {
  const { t } = useTranslation("wallet");
  const networkMode = useCurrentAccountNetworkMode();
  const { isOpen, close } = useModal(MODAL_NAMES.PAYMENT_CONFIRM);
  const [scrolled, listScroll] = useSheetScroll();
  const { getPaymentCurrencyById } = useCatalog();
  const order = useLiveOrder(made, isOpen);
  // Closes the modal on unmount, so its shared open state isn't left set for the next purchase.
  useEffect(() => close, [close]);
  // Without an order there is nothing to pay, so nothing renders. The check has to follow the
  // hooks above.
  if (!order) return null;

  const currency = getPaymentCurrencyById(order.paymentIntentCryptoCurrencyId);
  // Used for both the header button and the drawer's own dismissal, so neither can close the sheet
  // without telling the parent.
  const leave = () => {
    close();
    onLeave();
  };
  const title = t("swap.confirmation");
  // Blank parts are dropped before joining: "ETH" and "Ethereum" give "ETH Ethereum", and a
  // missing chain name gives just "ETH". Without a known currency the trade summary is left out,
  // but the details still show.
  const name = currency && [currency.symbol, currency.chainName].filter(Boolean).join(" ");
  return (
    <BottomSheetDrawer
      visible={isOpen}
      label={title}
      onClose={leave}
      snapPoints={["75%"]}
      contentScrollOffsetRef={scrolled}
    >
      <BottomSheetModalHeader title={title} onPressActionButton={leave} />
      <ScrollView {...listScroll} contentContainerStyle={styles.content}>
        {currency && (
          <OrderConfirmation
            from={paidLeg(order, currency, name)}
            to={boughtLeg(order, asset, networkMode)}
            status={order.latestStatus}
          />
        )}
        <OrderDetailsInformation
          orderDetails={order}
          asset={asset}
          networkMode={networkMode}
          onOrders={() => {
            close();
            onOrders();
          }}
        />
      </ScrollView>
    </BottomSheetDrawer>
  );
}

const styles = StyleSheet.create({ content: { padding: SCREEN_PADDING, gap: 12 } });
