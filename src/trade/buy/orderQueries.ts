// The buy service's data for the screens, cached by account and network.
import { queryOptions, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { stopPolling } from "@/base/config/constants";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { refetchAfterError } from "@/base/query/refetchIntervals";
import { withApiState } from "@/base/query/useApiState";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { accountHash } from "@/user/accounts/accountHash";
import {
  buyOwnerOf,
  getOrderDetails,
  getOrderHistory,
  getPurchaseOptions,
  type BuyOwner,
} from "./buyClient";
import { syncPayment } from "./paying/syncPayment";
import { isTerminalOrderStatus, type PayOrderDetails } from "./payOrder";
import {
  catalogOf,
  type Catalog,
  type PaymentCurrency,
  type PurchaseOptions,
  type BuyAssetInfo,
} from "./purchaseOptions";
import { useKavoStore } from "./useKavoStore";

const OPTIONS_INTERVAL_MS = 10_000;

/** The current account and network, whose orders the screens show. */
export function useBuyOwner(): BuyOwner {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  return useMemo(() => buyOwnerOf(account, networkMode), [account, networkMode]);
}

const ownerKeyOf = ({ networkMode, detectorRootKey }: BuyOwner) =>
  [networkMode, detectorRootKey && accountHash(detectorRootKey)] as const;

type QueryTiming = { staleTime?: number; refetchInterval?: number | typeof refetchAfterError };

const purchaseOptionsQuery = (owner: BuyOwner) =>
  queryOptions({
    queryKey: [QUERY_KEYS.KAVO_PURCHASE_OPTIONS, ...ownerKeyOf(owner)],
    queryFn: async () => {
      const { setHeaderKey, setPaymentCurrencies } = useKavoStore.getState();
      setHeaderKey(owner.detectorRootKey);
      const options = await getPurchaseOptions(owner);
      setPaymentCurrencies(options.paymentCurrencies);
      return options;
    },
    retry: 1,
  });

export function usePurchaseOptions(
  enabled = true,
  { refetchInterval = OPTIONS_INTERVAL_MS, staleTime }: QueryTiming = {},
) {
  const owner = useBuyOwner();
  return withApiState(
    useQuery({ ...purchaseOptionsQuery(owner), enabled, refetchInterval, staleTime }),
  );
}

/** May return cached options. For callers that need the currencies, but not the latest prices. */
export const readPurchaseOptions = async (owner: BuyOwner): Promise<PurchaseOptions> =>
  queryClient.getQueryData(purchaseOptionsQuery(owner).queryKey) ??
  (await getPurchaseOptions(owner));

const EMPTY_CATALOG: Catalog = { assets: [], paymentCurrencies: [], assetIdByCode: {} };

/**
 * The assets and currencies that orders refer to. The data doesn't change if only prices do. At least one component of
 * each screen must fetch it, with `shouldFetch` or through `usePurchaseOptions`. The others share it.
 */
export function useCatalog(shouldFetch = false) {
  const owner = useBuyOwner();
  const { data = EMPTY_CATALOG } = useQuery({
    ...purchaseOptionsQuery(owner),
    enabled: shouldFetch,
    refetchInterval: OPTIONS_INTERVAL_MS,
    select: catalogOf,
  });
  return {
    ...data,
    getPaymentCurrencyById: (id: string | undefined): PaymentCurrency | undefined =>
      data.paymentCurrencies.find((currency) => currency.id === id),
    getAssetByCode: (code: string): BuyAssetInfo | undefined =>
      data.assets.find(({ id }) => id === data.assetIdByCode[code]),
  };
}

/** The account's orders for one asset, or all of them. */
export function useGetOrderHistory(
  assetId?: string,
  enabled = true,
  { staleTime, refetchInterval = refetchAfterError }: QueryTiming = {},
) {
  const owner = useBuyOwner();
  return withApiState(
    useQuery({
      queryKey: [QUERY_KEYS.ORDER_HISTORY, assetId ?? "ALL", ...ownerKeyOf(owner)],
      queryFn: async () => {
        const orders = await getOrderHistory(assetId, owner);
        for (const order of orders) void syncPayment(owner.networkMode, order);
        return orders;
      },
      enabled,
      staleTime,
      refetchInterval,
      retry: 1,
    }),
  );
}

/** Converts a number of seconds from the remote configuration to ms. */
const pollingPeriod = (seconds: number | undefined, usual: number): number =>
  (seconds && seconds > 0 ? seconds : usual) * 1000;

const DETAILS_INTERVAL_S = 10;
const HISTORY_INTERVAL_S = 60;

export const useOrderHistoryPeriod = (): number =>
  pollingPeriod(
    useServerConfigStore(({ serverConfig }) => serverConfig?.orderHistoryPollingInterval),
    HISTORY_INTERVAL_S,
  );

const useOrderDetailsPeriod = (): number =>
  pollingPeriod(
    useServerConfigStore(({ serverConfig }) => serverConfig?.orderDetailsPollingInterval),
    DETAILS_INTERVAL_S,
  );

async function readOrder(orderId: number, owner: BuyOwner): Promise<PayOrderDetails> {
  const order = await getOrderDetails(orderId, owner);
  void syncPayment(owner.networkMode, order);
  return order;
}

/** All callers share one cache entry per order. */
export const buyOrderQuery = (orderId: number, owner: BuyOwner) =>
  queryOptions({
    queryKey: [QUERY_KEYS.TRADE_BUY_ORDER_DETAILS, orderId, ...ownerKeyOf(owner)],
    queryFn: () => readOrder(orderId, owner),
  });

/** For checkouts and payments. Always fetches the order's current state, and fails immediately without a connection. */
export async function readOrderNow(orderId: number, owner: BuyOwner): Promise<PayOrderDetails> {
  const { queryKey } = buyOrderQuery(orderId, owner);
  const order = await readOrder(orderId, owner);
  // A request that's still in progress may return an older version of the order.
  await queryClient.cancelQueries({ queryKey, exact: true });
  rememberOrder(order, owner);
  return order;
}

/** Polls an order of the current account until it has ended. */
export function useBuyOrderDetails(orderId: number, enabled = true) {
  const owner = useBuyOwner();
  const period = useOrderDetailsPeriod();
  return useQuery({
    ...buyOrderQuery(orderId, owner),
    enabled: enabled && Number.isFinite(orderId),
    refetchInterval: ({ state }) => !isTerminalOrderStatus(state.data?.latestStatus) && period,
    retry: 2,
    refetchOnWindowFocus: "always",
  });
}

/**
 * The order shown in a sheet, starting with what's already known about it. While the sheet is open, the order is polled
 * until it completes, fails, or expires.
 */
export function useLiveOrder(order: PayOrderDetails | undefined, isOpen: boolean) {
  const owner = useBuyOwner();
  const period = useOrderDetailsPeriod();
  const isAwaited = (latest = order) => isOpen && !!latest && !stopPolling(latest.latestStatus);
  const { data } = useQuery({
    ...buyOrderQuery(order?.id ?? 0, owner),
    enabled: ({ state }) => isAwaited(state.data),
    refetchInterval: ({ state }) => isAwaited(state.data) && period,
    retry: false,
  });
  return order && (data ?? order);
}

/** Screens show this version of the order until they refetch it. */
export const rememberOrder = (order: PayOrderDetails, owner: BuyOwner): void =>
  void queryClient.setQueryData(buyOrderQuery(order.id, owner).queryKey, order);

export const refreshBuyOrders = (): Promise<unknown> =>
  Promise.all(
    [QUERY_KEYS.TRADE_BUY_ORDER_DETAILS, QUERY_KEYS.ORDER_HISTORY].map((name) =>
      queryClient.invalidateQueries({ queryKey: [name] }),
    ),
  );
