// What screens read of the buy service. Everything is kept by account and network.
import { queryOptions, useMutation, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useApiState, withApiState } from "@/base/query/useApiState";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { ownerMark } from "@/user/accounts/ownerMark";
import {
  buyOwnerOf,
  createPayOrder,
  getOrderDetails,
  getOrderHistory,
  getPurchaseOptions,
  notifyPayment,
  type BuyOwner,
} from "./buyClient";
import { tendNotedPayment } from "./paying/tendNotedPayment";
import { isTerminalOrderStatus, type PayOrderDetails, type PayOrderRequest } from "./payOrder";
import type { PaymentCurrency } from "./purchaseOptions";

const OPTIONS_EVERY_MS = 10_000;

/** The account and network of the screen, whose orders it shows. */
export function useBuyOwner(): BuyOwner {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  return useMemo(() => buyOwnerOf(account, networkMode), [account, networkMode]);
}

const markOf = ({ networkMode, detectorRootKey }: BuyOwner) =>
  [networkMode, detectorRootKey && ownerMark(detectorRootKey)] as const;

type Freshness = { staleTime?: number };

export function usePurchaseOptions(
  enabled = true,
  {
    refetchInterval = OPTIONS_EVERY_MS,
    staleTime,
  }: Freshness & { refetchInterval?: number | false } = {},
) {
  const owner = useBuyOwner();
  return withApiState(
    useQuery({
      queryKey: [QUERY_KEYS.KAVO_PURCHASE_OPTIONS, ...markOf(owner)],
      queryFn: () => getPurchaseOptions(owner),
      enabled,
      refetchInterval,
      staleTime,
      retry: 1,
    }),
  );
}

const NONE: readonly PaymentCurrency[] = [];

/** Finds the currency of an order among those that the service tells. Asks for nothing by itself. */
export function usePaymentCurrencies(): {
  paymentCurrencies: readonly PaymentCurrency[];
  getPaymentCurrencyById: (id: string | undefined) => PaymentCurrency | undefined;
} {
  const paymentCurrencies = usePurchaseOptions(false).data?.paymentCurrencies ?? NONE;
  return {
    paymentCurrencies,
    getPaymentCurrencyById: (id) => paymentCurrencies.find((currency) => currency.id === id),
  };
}

/** The account's orders, of one asset or of all. */
export function useGetOrderHistory(
  assetId?: string,
  enabled = true,
  { staleTime }: Freshness = {},
) {
  const owner = useBuyOwner();
  return withApiState(
    useQuery({
      queryKey: [QUERY_KEYS.ORDER_HISTORY, assetId ?? "ALL", ...markOf(owner)],
      queryFn: async () => {
        const orders = await getOrderHistory(assetId, owner);
        for (const order of orders) void tendNotedPayment(owner.networkMode, order);
        return orders;
      },
      enabled,
      staleTime,
      retry: 1,
    }),
  );
}

/** Seconds of the remote configuration, in ms. */
export const pollingPeriod = (seconds: number | undefined, usual: number): number =>
  (seconds && seconds > 0 ? seconds : usual) * 1000;

const DETAILS_EVERY_S = 10;

export const useOrderDetailsPeriod = (): number =>
  pollingPeriod(
    useServerConfigStore(({ serverConfig }) => serverConfig?.orderDetailsPollingInterval),
    DETAILS_EVERY_S,
  );

async function readOrder(orderId: number, owner: BuyOwner): Promise<PayOrderDetails> {
  const order = await getOrderDetails(orderId, owner);
  void tendNotedPayment(owner.networkMode, order);
  return order;
}

/** One entry of the cache for each order, whoever asks. */
export const buyOrderQuery = (orderId: number, owner: BuyOwner) =>
  queryOptions({
    queryKey: [QUERY_KEYS.TRADE_BUY_ORDER_DETAILS, orderId, ...markOf(owner)],
    queryFn: () => readOrder(orderId, owner),
  });

/** For a checkout or a payment: always the service's present word. It fails at once where there is no connection. */
export async function readOrderNow(orderId: number, owner: BuyOwner): Promise<PayOrderDetails> {
  const { queryKey } = buyOrderQuery(orderId, owner);
  const order = await readOrder(orderId, owner);
  // An answer that is still on its way is an older one.
  await queryClient.cancelQueries({ queryKey, exact: true });
  queryClient.setQueryData(queryKey, order);
  return order;
}

/** Follows an order of the current account until it has ended. */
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

export const refreshBuyOrders = (): Promise<unknown> =>
  Promise.all(
    [QUERY_KEYS.TRADE_BUY_ORDER_DETAILS, QUERY_KEYS.ORDER_HISTORY].map((name) =>
      queryClient.invalidateQueries({ queryKey: [name] }),
    ),
  );

/** Makes an order for whoever is named with it, and resolves to its id. */
export const useCreatePayOrder = (keyPrefix: string) =>
  useApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_CREATE_PAY_ORDER`],
      mutationFn: ({ owner, ...request }: PayOrderRequest & { owner: BuyOwner }) =>
        createPayOrder(request, owner),
    }),
  );

export const useNotifyPayment = (keyPrefix: string) =>
  withApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_NOTIFY_PAYMENT`],
      mutationFn: (notice: object) => notifyPayment(notice),
    }),
  );
