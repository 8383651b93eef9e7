/*
 * Lists the account's buy orders, with a filter by asset above them and a sheet for the details of
 * the order that was pressed. The chosen asset id goes into the history query, and each order that
 * comes back is joined with its asset and payment currency from the catalogue before it reaches
 * the list. The list is refetched at an interval, on a notification, on a pull, and when the open
 * sheet sees its order change. The sheet keeps the pressed order as a snapshot and follows a live
 * version of it, so that it doesn't depend on the list's current rows.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import type { NetworkMode } from "@/base/config/networkModes";
import { isUnavailable } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { FilterRow } from "@/ui/buttons/FilterRow";
import { HistoryList } from "@/ui/history/HistoryList";
import { HistoryNotice } from "@/ui/history/HistoryNotice";
import { SvgNoTransactionIcon } from "@/ui/history/SvgNoTransactionIcon";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { assetMeta } from "../assetMeta";
import {
  rememberOrder,
  useBuyOwner,
  useCatalog,
  useGetOrderHistory,
  useLiveOrder,
  useOrderHistoryPeriod,
} from "../orderQueries";
import { OrderConfirmation } from "../orders/OrderConfirmation";
import { OrderDetailsInformation } from "../orders/OrderDetailsInformation";
import { OrderHistoryItem } from "../orders/OrderHistoryItem";
import { boughtLeg, paidLeg } from "../orders/orderSides";
import { isTerminalOrderStatus, type PayOrderDetails } from "../payOrder";
import type { PaymentCurrency, BuyAssetInfo } from "../purchaseOptions";
import { useKavoStore } from "../useKavoStore";

/**
 * An order joined with its catalogue entries. Either entry is undefined when the catalogue hasn't
 * loaded or doesn't contain it, and the row is still listed.
 */
type Row = {
  order: PayOrderDetails;
  asset: BuyAssetInfo | undefined;
  currency: PaymentCurrency | undefined;
};
const keyOf = ({ order }: Row) => String(order.id);
const timeOf = ({ order }: Row) => order.createdAt;

/** The account's orders, for all assets or just one. */
export function KavoOrders() {
  const { t } = useTranslation("wallet");
  const networkMode = useCurrentAccountNetworkMode();
  const owner = useBuyOwner();
  const { assets, assetIdByCode, paymentCurrencies } = useCatalog(true);
  // Undefined means all assets, both for the query and for the filter's first option.
  const [assetId, setAssetId] = useState<string>();
  const refetchInterval = useOrderHistoryPeriod();
  const history = useGetOrderHistory(assetId, true, { refetchInterval });
  const { data: orders, isError, refetch } = history;
  const isNotified = useKavoStore((state) => state.isNotified);
  // The flag is lowered only after the refetch has settled, so it stays up for as long as the list
  // may be out of date. It is written through `getState()`, which needs no subscription to the
  // setter.
  useEffect(() => {
    if (isNotified) void refetch().then(() => useKavoStore.getState().setIsNotified(false));
  }, [isNotified, refetch]);
  const sheet = useModal(MODAL_NAMES.ORDER_DETAILS);
  const [opened, setOpened] = useState<PayOrderDetails>();

  // An order names its asset by currency code, so the code is first mapped to an asset id and then
  // looked up, whereas the payment currency is found by id directly. Before the first answer the
  // result is an empty list, and `pages.hasAnswer` tells that apart from an account without
  // orders.
  const rows = useMemo(
    () =>
      (orders ?? []).map((order): Row => ({
        order,
        asset: assets.find(({ id }) => id === assetIdByCode[order.currencyCode]),
        currency: paymentCurrencies.find(({ id }) => id === order.paymentIntentCryptoCurrencyId),
      })),
    [orders, assets, assetIdByCode, paymentCurrencies],
  );
  // Taken out of `sheet` so that `show` depends on this function alone and not on the object
  // around it. `renderRow` depends on `show` in turn, so an unstable value here would renew every
  // row's renderer.
  const { open } = sheet;
  const show = useCallback(
    (order: PayOrderDetails) => {
      // The order is remembered under its owner and stored as the pressed one before the sheet
      // opens, so the sheet has its content when it becomes visible.
      rememberOrder(order, owner);
      setOpened(order);
      open();
    },
    [owner, open],
  );
  const renderRow = useCallback(
    ({ order, ...row }: Row) => (
      <OrderHistoryItem data={order} {...row} networkMode={networkMode} onPress={show} />
    ),
    [networkMode, show],
  );
  // The history arrives as one answer, so the paging half of what the list expects is fixed: there
  // is no next page to fetch. An empty array counts as an answer, and only undefined doesn't.
  const pages = {
    hasAnswer: orders !== undefined,
    hasFailed: isError || isUnavailable(history),
    hasNextPage: false,
    isFetchingNextPage: false,
    fetchNextPage: () => undefined,
  };
  // Pulling to refresh passes `throwOnError`, so a failed refetch rejects and the list can notice
  // it. The other callers discard the promise and leave it out.
  return (
    <View style={styles.screen}>
      <HistoryList
        rows={rows}
        keyOf={keyOf}
        timeOf={timeOf}
        renderRow={renderRow}
        pages={pages}
        onRefresh={() => refetch({ throwOnError: true })}
        header={
          <AssetFilter
            assets={assets}
            networkMode={networkMode}
            selectedId={assetId}
            onSelect={setAssetId}
          />
        }
        emptyNotice={
          <HistoryNotice
            picture={<SvgNoTransactionIcon />}
            title={t("swap.noOrdersTitle")}
            hint={t("swap.noOrdersSub")}
          />
        }
      />
      <OrderSheet
        order={opened}
        isOpen={sheet.isOpen}
        onClose={sheet.close}
        onNews={() => void refetch()}
      />
    </View>
  );
}

type FilterProps = {
  assets: readonly BuyAssetInfo[];
  networkMode: NetworkMode;
  selectedId: string | undefined;
  /**
   * Receives undefined when the user picks the option for all assets.
   */
  onSelect: (assetId: string | undefined) => void;
};

/**
 * Puts an option with the value undefined in front of the assets, so clearing the filter is an
 * ordinary choice and needs no separate callback.
 */
function AssetFilter({ assets, networkMode, selectedId, onSelect }: FilterProps) {
  const { t } = useTranslation("wallet");
  return (
    <FilterRow<string | undefined>
      filters={[
        { value: undefined, label: t("swap.filterAll") },
        ...assets.map((asset) => ({
          value: asset.id,
          label: assetMeta(asset, networkMode).displaySymbol,
        })),
      ]}
      selected={selectedId}
      onSelect={onSelect}
      style={styles.filter}
    />
  );
}

type SheetProps = {
  /**
   * Undefined until the first row is pressed. Closing the sheet doesn't reset it.
   */
  order: PayOrderDetails | undefined;
  isOpen: boolean;
  onClose: () => void;
  /** Called when the order has changed since the list was fetched. */
  onNews: () => void;
};

/**
 * Follows the pressed order while the sheet is open. The drawer shows with its header even if the
 * order's asset isn't in the catalogue; the body then stays empty.
 */
function OrderSheet({ order: pressed, isOpen, onClose, onNews }: SheetProps) {
  const { t } = useTranslation("wallet");
  const networkMode = useCurrentAccountNetworkMode();
  const [scrolled, listScroll] = useSheetScroll();
  const { getAssetByCode, getPaymentCurrencyById } = useCatalog();
  const order = useLiveOrder(pressed, isOpen);
  // Returns `onClose` as the cleanup, so the sheet's open state doesn't outlive this screen. The
  // cleanup would also run if `onClose` changed, which is why it has to be a stable function.
  useEffect(() => onClose, [onClose]);
  const status = order?.latestStatus;
  // Compares object identity, not contents: any other object than the one pressed counts as news.
  const hasNews = order !== pressed;
  const received = order?.paymentIntentCryptoFilledAmount;
  // Reports once when a different order object appears, and again whenever its status or received
  // amount changes. If the amount goes from 1 to 2 under the same status, the list is refetched
  // once more; a new object with equal values causes nothing.
  useEffect(() => {
    if (hasNews) onNews();
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- a new `onNews` is no reason to call it again
  }, [hasNews, status, received]);

  const asset = order && getAssetByCode(order.currencyCode);
  const currency = getPaymentCurrencyById(order?.paymentIntentCryptoCurrencyId);
  const title = t("swap.orderDetails");
  return (
    <BottomSheetDrawer
      visible={isOpen && order !== undefined}
      label={title}
      onClose={onClose}
      snapPoints={[isTerminalOrderStatus(status) ? "60%" : "75%"]}
      contentScrollOffsetRef={scrolled}
    >
      <BottomSheetModalHeader title={title} onPressActionButton={onClose} />
      {order && asset && (
        <ScrollView {...listScroll} contentContainerStyle={styles.details}>
          <OrderConfirmation
            from={paidLeg(order, currency, currency?.symbol)}
            to={boughtLeg(order, asset, networkMode)}
            status={order.latestStatus}
          />
          <OrderDetailsInformation orderDetails={order} asset={asset} networkMode={networkMode} />
        </ScrollView>
      )}
    </BottomSheetDrawer>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  filter: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  details: { padding: SCREEN_PADDING, gap: 12 },
});
