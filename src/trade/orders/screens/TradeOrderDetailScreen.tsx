/*
 * Shows a single order, with the route's `kind` deciding which component loads it. The three
 * record components here each read their order while the screen is focused, convert it with
 * `swapView`, `thorchainView` or `buyView`, and let `OrderRecord` draw the result. They share
 * `useViewContext`, which gathers what those views need besides the order, plus a notice for terms
 * that couldn't be read. Purchases also offer to resume or continue a payment, and clear a stored
 * fee choice when it's no longer needed.
 */
import { useIsFocused, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useMemo } from "react";
import { StyleSheet } from "react-native";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { useTranslation } from "@/i18n/useTranslation";
import { txHashOf } from "@/swap/payment/knownDeposit";
import { useSyncedDeposit } from "@/swap/progress/useSyncedDeposit";
import { SWAP_POLL_MS, useSwapOrder } from "@/swap/relay/orderQueries";
import { ThorchainOrderDetail } from "@/swap/thorchain/detail/ThorchainOrderDetail";
import { useThorchainOrder } from "@/swap/thorchain/relay/thorchainQueries";
import { useThorchainSigner } from "@/swap/thorchain/relay/useThorchainSigner";
import { RetryAboveRows } from "@/ui/history/NetworkRetry";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useBuyOrderDetails } from "../../buy/orderQueries";
import { awaitsPayment, type PayOrderDetails } from "../../buy/payOrder";
import { usePendingPayment } from "../../buy/paying/beingPaid";
import { ResumePayment } from "../../buy/paying/ResumePayment";
import { TOVI_PAYMENT_PROVIDER } from "../../buy/tovi/toviOrder";
import { useToviBuyPaymentStore } from "../../buy/tovi/useToviBuyPaymentStore";
import { ContinuePayment } from "../ContinuePayment";
import { useMainChainExplorer } from "../orderLinks";
import { OrderRecord } from "../OrderRecord";
import { buyTermsOf } from "../orderTerms";
import { buyView, swapView, thorchainView, type ViewContext } from "../orderViews";
import { useOrderTerms } from "../useOrderTerms";
import type { TradeOrderRoutes } from "./routes";

/** An order of any kind, with its status, its details, and what the user can do with it. */
export function TradeOrderDetailScreen() {
  const { params } = useRoute<RouteProp<TradeOrderRoutes, "tradeOrderDetail">>();
  // There's no default case, since these are all the kinds in `TradeOrderDetailParams`. A new kind
  // needs its own case here, or the screen has nothing to return for it.
  switch (params.kind) {
    case "swap":
      return <SwapRecord swapId={params.swapId} />;
    case "buy":
      return <PurchaseRecord orderId={params.orderId} />;
    case "thorchain":
      return params.view ? (
        <ThorchainOrderDetail orderId={params.orderId} view={params.view} />
      ) : (
        <ThorchainRecord orderId={params.orderId} />
      );
  }
}

/**
 * What's needed besides the order itself to show its details. Set a kind to true only while the screen is focused, so
 * that nothing is fetched while another screen covers it.
 */
function useViewContext(kinds: Parameters<typeof useOrderTerms>[0]) {
  const { t } = useTranslation();
  const networkMode = useCurrentAccountNetworkMode();
  const explorer = useMainChainExplorer();
  const { terms, isLoading, missing } = useOrderTerms(kinds);
  const context: ViewContext = { t, terms, networkMode, explorer };
  // Is `false` when no terms have failed, which React renders as nothing. Retrying calls the
  // refetch of the missing terms, not that of the order, and swallows a rejection so that it
  // doesn't surface as an unhandled one.
  const notice = missing.hasFailed && (
    <RetryAboveRows
      text="common:serverError"
      action="common:retry"
      onRetry={() => void missing.refetchAll().catch(() => undefined)}
      style={styles.notice}
    />
  );
  return { context, isLoading, notice };
}

function SwapRecord({ swapId }: { swapId: string }) {
  const isFocused = useIsFocused();
  const { context, isLoading, notice } = useViewContext({ swaps: isFocused });
  const query = useSwapOrder(context.networkMode, swapId, SWAP_POLL_MS, isFocused);
  const { data } = query;
  // Called even while the order is still undefined, because a hook can't be skipped until the data
  // arrives.
  const txHash = txHashOf(useSyncedDeposit(data?.order, swapId, isFocused).deposit);
  // The view stays undefined until both the order and its terms are there, while the query is
  // passed on regardless, so `OrderRecord` knows its state from the start.
  return (
    <OrderRecord
      query={query}
      view={data && !isLoading ? swapView(data, context, txHash) : undefined}
      notice={notice}
    />
  );
}

function ThorchainRecord({ orderId }: { orderId: string }) {
  const isFocused = useIsFocused();
  const { context, notice } = useViewContext({ swaps: isFocused });
  const { signer } = useThorchainSigner();
  const { order, query } = useThorchainOrder(context.networkMode, orderId, signer, {
    enabled: isFocused,
    withoutClock: true,
  });
  // The order to show is the hook's own `order`, not the query's data. The query is therefore put
  // together again below, with that order as its `data`. Unlike the other two records, this one
  // doesn't wait for the terms to load before it builds a view.
  const { isError, errorUpdateCount, isFetching, fetchStatus, refetch } = query;
  return (
    <OrderRecord
      query={{ data: order, isError, errorUpdateCount, isFetching, fetchStatus, refetch }}
      view={order && thorchainView(order, context)}
      notice={notice}
    />
  );
}

/**
 * What the user can do depends on the pending payment. If there's none and the order awaits
 * payment, `ContinuePayment` is offered. If there's one with a `finding` that hasn't arrived,
 * `ResumePayment` appears among the notices. Once it has arrived, neither is shown, and `buyView`
 * is told so.
 */
function PurchaseRecord({ orderId }: { orderId: number }) {
  const isFocused = useIsFocused();
  const { context, isLoading, notice } = useViewContext({ purchases: isFocused });
  const query = useBuyOrderDetails(orderId, isFocused);
  const paymentOf = usePendingPayment();
  const { data: order } = query;
  useForgetGaslessChoice(order);
  const payment = order && paymentOf(order);
  // Looked up in the terms, so it can be undefined although the order is there. `ContinuePayment`
  // is left out until it's known.
  const currency = order && buyTermsOf(order, context.terms).currency;
  return (
    <OrderRecord
      query={query}
      view={order && !isLoading ? buyView(order, !!payment?.hasArrived, context) : undefined}
      notice={
        <>
          {notice}
          {order && payment?.finding && !payment.hasArrived && (
            <ResumePayment order={order} finding={payment.finding} />
          )}
        </>
      }
    >
      {order && currency && awaitsPayment(order) && !payment && (
        <ContinuePayment order={order} currency={currency} />
      )}
    </OrderRecord>
  );
}

/** Deletes the user's choice of how to pay the network fee, once the order no longer awaits its payment. */
function useForgetGaslessChoice(order: PayOrderDetails | undefined): void {
  const networkMode = useCurrentAccountNetworkMode();
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const hasLoaded = useHasLoaded(useToviBuyPaymentStore);
  // Stays undefined for an order of another provider, or one that still awaits its payment, and
  // then nothing is deleted.
  const id =
    order?.paymentProvider === TOVI_PAYMENT_PROVIDER && !awaitsPayment(order)
      ? order.id
      : undefined;
  // Keeps the same object while its three values are unchanged. A new object on each render would
  // make the effect below run again every time, for example whenever the order is refetched.
  const key = useMemo(
    () => (id === undefined ? undefined : { id, accountAddress, networkMode }),
    [id, accountAddress, networkMode],
  );
  useEffect(() => {
    // Once the store has loaded, `hasLoaded` changes and the effect runs again, so a key that was
    // ready earlier isn't lost.
    if (!key || !hasLoaded) return;
    // A failure is ignored. The next attempt comes when the key changes or the screen is mounted
    // again.
    useToviBuyPaymentStore
      .getState()
      .forgetGasless(key)
      .catch(() => undefined);
  }, [key, hasLoaded]);
}

/** No margins, since the page already spaces its parts. */
const styles = StyleSheet.create({ notice: { marginTop: 0, marginHorizontal: 0 } });
