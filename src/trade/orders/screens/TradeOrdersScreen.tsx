/*
 * Lists the account's swaps, purchases or airdrop rewards, one type at a time, narrowed by a
 * status filter. `TradeOrdersScreen` holds both filters and passes them down to `Orders` and
 * `Airdrops`, which load the data and describe how to draw a row. Both end in `TradeList`, which
 * adds a retry notice and an empty text to the shared `HistoryList`, and which sees their queries
 * only as a summary: failed, answered, refetch. Presses on rows go back up through a single
 * `onOpen`, whose lock keeps a quick second press from opening another screen.
 */
import { useFocusEffect, useIsFocused, useRoute, type RouteProp } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { refreshSwapHistories } from "@/swap/relay/orderQueries";
import { OrdersLoading } from "@/swap/status/OrdersLoading";
import {
  AIRDROP_STATUS_BY_FILTER,
  SWAP_HISTORY_PAGE_LIMIT,
  TRADE_ORDER_STATUS_FILTERS,
  TRADE_ORDER_TYPE_FILTERS,
  type TradeOrderStatusFilter,
  type TradeOrderTypeFilter,
} from "@/swap/tradeTerms";
import { FilterRow } from "@/ui/buttons/FilterRow";
import { SectionSwitch } from "@/ui/buttons/SectionSwitch";
import { HistoryList } from "@/ui/history/HistoryList";
import { RetryAboveRows } from "@/ui/history/NetworkRetry";
import { LineIcon } from "@/ui/icons/LineIcon";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useNavigationTransitionLock } from "@/ui/navigation/screenTransitions";
import { useOpenTarget, type NavTarget } from "@/ui/navigation/useOpenTarget";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { AirdropRecord } from "../../airdrop/airdropClient";
import { useAirdropConfig, useAirdropHistory } from "../../airdrop/airdropQueries";
import { usePendingPayment } from "../../buy/paying/beingPaid";
import { AirdropRow } from "../AirdropRow";
import { OrderRow } from "../OrderRow";
import { orderRow, type OrderRowData, type OrderTarget } from "../orderRow";
import { sourcesState, useMergedOrders } from "../useMergedOrders";
import { useOrderTerms } from "../useOrderTerms";
import type { TradeOrderRoutes } from "./routes";

/**
 * As a full `Record`, this stops compiling if a type is added without a text. The same goes for
 * the statuses below.
 */
const TYPE_TEXTS: Record<TradeOrderTypeFilter, TextKey> = {
  swap: "trade:orders.filters.swaps",
  buy: "trade:orders.filters.purchases",
  airdrop: "trade:orders.filters.airdrops",
};
const STATUS_TEXTS: Record<TradeOrderStatusFilter, TextKey> = {
  all: "trade:orders.filters.allStatus",
  inProgress: "trade:orders.filters.inProgress",
  completed: "trade:orders.filters.completed",
  failed: "trade:orders.filters.failed",
};

/** The account's orders, and the rewards for its swaps. */
export function TradeOrdersScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<TradeOrderRoutes, "tradeOrders">>();
  // The route only decides the first selection. `useState` ignores its argument after the first
  // render, so later changes to the params don't move the filter.
  const [type, setType] = useState<TradeOrderTypeFilter>(params?.type ?? "swap");
  const [status, setStatus] = useState<TradeOrderStatusFilter>("all");
  const open = useOpenOnce();
  return (
    <View style={styles.screen}>
      <View style={styles.filters}>
        <SectionSwitch
          sections={TRADE_ORDER_TYPE_FILTERS.map((value) => ({
            value,
            label: t(TYPE_TEXTS[value]),
          }))}
          selected={type}
          onSelect={setType}
          style={styles.types}
        />
        <FilterRow
          filters={TRADE_ORDER_STATUS_FILTERS.map((value) => ({
            value,
            label: t(STATUS_TEXTS[value]),
          }))}
          selected={status}
          onSelect={setStatus}
          style={styles.statuses}
        />
      </View>
      {/* Stays mounted while rewards are shown, so that it keeps its signatures for the relay. */}
      <Orders type={type} status={status} onOpen={open} />
      {type === "airdrop" && <Airdrops status={status} onOpen={open} />}
    </View>
  );
}

/** Ignores further presses while a screen is opening. */
function useOpenOnce() {
  const lockRef = useNavigationTransitionLock();
  const openTarget = useOpenTarget();
  return useCallback(
    (target: NavTarget) => {
      // The lock is a ref rather than state, so a second press sees it at once, even before the
      // next render.
      if (lockRef.current) return;
      lockRef.current = true;
      openTarget(target);
    },
    [lockRef, openTarget],
  );
}

type ListProps = { status: TradeOrderStatusFilter; onOpen: (target: NavTarget) => void };

/**
 * Defined outside the components, so that the list gets the same functions on every render.
 */
const keyOf = ({ key }: OrderRowData): string => key;
const timeOf = ({ createdAtMs }: OrderRowData): number => createdAtMs;

/**
 * Handles swaps and purchases. For rewards it draws nothing, but its hooks go on running with
 * their reads switched off.
 */
function Orders({ type, status, onOpen }: ListProps & { type: TradeOrderTypeFilter }) {
  const { t } = useTranslation();
  const isDark = useColorMode().colorMode === "dark";
  const isFocused = useIsFocused();
  const merged = useMergedOrders({ type, statusFilter: status, isFocused });
  // A swap that the user opened from here may have made progress in the meantime.
  useFocusEffect(useCallback(() => void refreshSwapHistories(), []));
  // Asks only for the terms of the type that's shown, and for none while another screen covers
  // this one.
  const { terms, isLoading, missing } = useOrderTerms({
    swaps: isFocused && type === "swap",
    purchases: isFocused && type === "buy",
  });
  const paymentOf = usePendingPayment();
  // `isBeingPaid` can be true only for a purchase whose payment has arrived. A payment that is
  // merely pending leaves it false.
  const rows = merged.orders.map((item) =>
    orderRow(item, {
      t,
      terms,
      isDark,
      isBeingPaid: item.kind === "buy" && !!paymentOf(item.buyOrder)?.hasArrived,
    }),
  );
  // The cast changes only the type. The row calls the very function that was passed in.
  const renderRow = useCallback(
    (row: OrderRowData) => <OrderRow row={row} onOpen={onOpen as (target: OrderTarget) => void} />,
    [onOpen],
  );
  const isWaiting = merged.isLoading || isLoading;
  // When the connection returns, missing data is loaded. Rows that are already visible stay in place meanwhile.
  const [shownType, setShownType] = useState<TradeOrderTypeFilter>();
  // `shownType` is the last type that finished loading. After a switch from "swap" to "buy" it's
  // still "swap", so the loading view appears. Once the purchases are there it becomes "buy", and
  // a later wait for more data leaves the visible rows in place. With no rows there's nothing to
  // keep, so the loading view returns.
  const isShown = shownType === type && rows.length > 0;
  // React allows a component to set its own state while rendering, and renders it again right
  // away. The comparison ends this after one round, because the two types are then equal.
  if (!isWaiting && shownType !== type) setShownType(type);
  // Has to come after all the hooks above, whose order must not change when the type does.
  if (type === "airdrop") return null;
  if (isWaiting && !isShown) return <OrdersLoading />;
  return (
    <TradeList
      // Each type starts at the top of its own list.
      key={type}
      sources={{
        hasAnswered: merged.hasAnswered,
        hasFailed: merged.hasFailed || missing.hasFailed,
        // Rejects as soon as either part fails, so a refresh counts as successful only if both the
        // orders and the missing terms could be read.
        refetchAll: () => Promise.all([merged.refetchAll(), missing.refetchAll()]),
      }}
      failureText={merged.isLocked ? "own:storageUnreachable.title" : undefined}
      rows={rows}
      keyOf={keyOf}
      timeOf={timeOf}
      renderRow={renderRow}
      emptyText="trade:orders.empty"
    />
  );
}

const idOf = ({ id }: AirdropRecord): string => id;
/**
 * A missing or unreadable time parses to NaN, which `|| 0` turns into 0. The list thus gets a real
 * number for every reward, and one without a time counts as the oldest possible date, 1970.
 */
const triggeredAt = ({ triggered_at: at }: AirdropRecord): number => Date.parse(at ?? "") || 0;

function Airdrops({ status, onOpen }: ListProps) {
  const { t } = useTranslation("trade");
  const isFocused = useIsFocused();
  const networkMode = useCurrentAccountNetworkMode();
  const address = useCurrentAccount()?.shortAddress ?? "";
  const isActive = isFocused && address !== "";
  // The status is part of the request here, so a new filter asks for a different history. Orders,
  // by contrast, are filtered on the device after loading.
  const params = {
    norvane_address: address,
    limit: SWAP_HISTORY_PAGE_LIMIT,
    status: AIRDROP_STATUS_BY_FILTER[status],
  };
  const history = useAirdropHistory(networkMode, params, { enabled: isActive });
  const config = useAirdropConfig(networkMode, { enabled: isFocused });
  const toviSymbol = config.data?.tovi?.symbol || "TOVI";
  // An empty list of sources counts as answered, not loading and not failed. Without an account,
  // the user therefore sees the empty text instead of a loading view that would never end.
  const sources = sourcesState(isActive ? [history] : []);
  const renderRow = useCallback(
    (item: AirdropRecord) => (
      <AirdropRow
        item={item}
        toviSymbol={toviSymbol}
        onOpen={(airdropId) => onOpen({ route: "tradeAirdropDetail", params: { airdropId } })}
      />
    ),
    [toviSymbol, onOpen],
  );
  // A request that failed or waits for a connection doesn't count as loading, so the list is shown
  // with its retry notice even if there are no rewards yet.
  if (sources.isLoading) return <OrdersLoading />;
  return (
    <>
      <TradeList
        sources={sources}
        rows={history.data?.items ?? []}
        keyOf={idOf}
        timeOf={triggeredAt}
        renderRow={renderRow}
        emptyText="trade:airdrop.empty"
      />
      <View style={styles.note}>
        <LineIcon name="info" size={16} color="#8C8C8C" />
        <Text variant="caption" style={styles.noteText}>
          {t("airdrop.footerNote")}
        </Text>
      </View>
    </>
  );
}

/**
 * The row props are taken from `HistoryList` itself, so the two can't drift apart.
 */
type TradeListProps<Row> = Pick<
  Parameters<typeof HistoryList<Row>>[0],
  "rows" | "keyOf" | "timeOf" | "renderRow"
> & {
  /**
   * Limited to what `TradeList` reads, so that `Orders` can pass a combination of its orders and
   * terms instead of a complete `sourcesState`.
   */
  sources: Pick<ReturnType<typeof sourcesState>, "hasFailed" | "hasAnswered"> & {
    refetchAll: () => Promise<unknown>;
  };
  emptyText: TextKey;
  failureText?: TextKey;
};

/**
 * The list always loads as a whole. `TradeList` shows failures itself, so `HistoryList` doesn't need to know about
 * them.
 */
const ONE_PAGE = {
  hasAnswer: true,
  hasFailed: false,
  hasNextPage: false,
  isFetchingNextPage: false,
  fetchNextPage: () => undefined,
};

function TradeList<Row>({
  sources,
  emptyText,
  failureText = "common:serverError",
  ...list
}: TradeListProps<Row>) {
  const { t } = useTranslation();
  // The empty text states that there are no orders, so it needs an answer from every source and no
  // failure. If one source answers with zero rows and another fails, the retry notice appears
  // above a blank area instead. The retry button swallows a rejection, whereas `onRefresh` passes
  // it on to `HistoryList`.
  const { hasFailed, hasAnswered, refetchAll } = sources;
  return (
    <HistoryList
      {...list}
      pages={ONE_PAGE}
      onRefresh={refetchAll}
      header={
        hasFailed && (
          <RetryAboveRows
            text={failureText}
            action="common:retry"
            onRetry={() => void refetchAll().catch(() => undefined)}
          />
        )
      }
      emptyNotice={
        hasAnswered && !hasFailed ? (
          <Text variant="body" style={styles.empty}>
            {t(emptyText)}
          </Text>
        ) : (
          <View />
        )
      }
      contentStyle={styles.list}
    />
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  filters: { ...PAGE_COLUMN, gap: 4, paddingTop: 8 },
  types: { marginHorizontal: SCREEN_PADDING },
  statuses: { paddingHorizontal: SCREEN_PADDING },
  empty: { paddingVertical: 48, paddingHorizontal: SCREEN_PADDING, textAlign: "center" },
  list: { paddingBottom: 32 },
  note: {
    ...PAGE_COLUMN,
    flexDirection: "row",
    gap: 8,
    paddingHorizontal: SCREEN_PADDING,
    paddingVertical: 12,
  },
  noteText: { flex: 1 },
});
