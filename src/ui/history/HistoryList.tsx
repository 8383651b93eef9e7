import { replaceEqualDeep } from "@tanstack/react-query";
import {
  memo,
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  type ReactElement,
  type ReactNode,
} from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "../buttons/OutlinedButton";
import { LongList } from "../lists/LongList";
import { useFillPagedList } from "../lists/useFillPagedList";
import { LoadingIndicator } from "../loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING } from "../measures/measures";
import { useIsInUse } from "../navigation/screenUse";
import { hiddenRefreshControlProps } from "../refresh/hiddenRefreshControlProps";
import { RefreshControl } from "../refresh/RefreshControl";
import { RefreshStatusIndicator } from "../refresh/RefreshStatusIndicator";
import { useRefreshStatus } from "../refresh/useRefreshStatus";
import { Text } from "../text/Text";
import { groupByDay, type HistoryEntry } from "./groupByDay";
import { NetworkRetry, RetryAboveRows } from "./NetworkRetry";
import { NoTransaction } from "./NoTransaction";

/** The state of the paged query behind the rows. */
export type HistoryPages = {
  /** At least one page has been loaded. */
  hasAnswer: boolean;
  /** The latest attempt to load a page failed. Stays true while it's being retried. */
  hasFailed: boolean;
  hasNextPage: boolean;
  isFetchingNextPage: boolean;
  fetchNextPage: () => unknown;
};

type Props<Row> = {
  /** Newest first, after filtering. */
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  timeOf: (row: Row) => number | string | undefined;
  /**
   * `keyOf`, `timeOf`, and `renderRow` must stay the same functions across renders. Otherwise, unchanged rows are
   * grouped or rendered again.
   */
  renderRow: (row: Row) => ReactElement;
  pages: HistoryPages;
  /** Must reject if the refresh fails. Otherwise, the list reports success. */
  onRefresh: () => Promise<unknown>;
  /** The account is still syncing, so more transactions may appear. */
  isSyncing?: boolean;
  /** Shows a retry button, above the known rows or in place of them. */
  isOffline?: boolean;
  /** Older pages load when a button is pressed, not as the user scrolls. */
  hasPageButton?: boolean;
  /** Above the rows. */
  header?: ReactNode;
  /** Shown instead of the usual notice if there are no rows. */
  emptyNotice?: ReactElement;
  contentStyle?: StyleProp<ViewStyle>;
};

/**
 * A history of transactions or orders: rows grouped by day, older pages as the user scrolls, and pull to refresh. An
 * empty history, one that couldn't be loaded, and one that is still loading look different.
 */
export function HistoryList<Row>({
  rows,
  keyOf,
  timeOf,
  renderRow,
  pages,
  onRefresh,
  isSyncing = false,
  isOffline = false,
  hasPageButton = false,
  header,
  emptyNotice,
  contentStyle,
}: Props<Row>) {
  const { t, language } = useTranslation("common");
  const isInUse = useIsInUse();
  const { status, run, isRefreshing } = useRefreshStatus();
  const refresh = () => void run(onRefresh);
  const { hasAnswer, hasFailed, hasNextPage, isFetchingNextPage, fetchNextPage } = pages;

  const recent = t("recent");
  const entries = useMemo(
    () => groupByDay(rows, { keyOf, timeOf, language, recent }),
    [rows, keyOf, timeOf, language, recent],
  );

  const renderEntry = useCallback(
    ({ item }: { item: HistoryEntry<Row> }) =>
      item.kind === "day" ? (
        <DayTitle title={item.title} />
      ) : (
        <Row row={item.row} render={renderRow as (row: unknown) => ReactElement} />
      ),
    [renderRow],
  );

  const loadNext = () => {
    if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
  };
  const loadsOnScroll = hasNextPage && !hasPageButton;
  const fill = useFillPagedList(loadsOnScroll, isFetchingNextPage, fetchNextPage);
  // If the filter removes all rows of a page, the list doesn't change, and nothing else would load the next page.
  const isEmpty = rows.length === 0;
  const loadWhileEmpty = useEffectEvent(loadNext);
  useEffect(() => {
    if (isEmpty && hasAnswer && !isFetchingNextPage && !hasPageButton) loadWhileEmpty();
  }, [isEmpty, hasAnswer, isFetchingNextPage, hasPageButton]);

  const hasNeverLoaded = !hasAnswer && hasFailed;
  const isLoading = (!hasAnswer && !hasFailed) || isFetchingNextPage;
  const isKnownEmpty = isEmpty && !isLoading && !hasNextPage && !isRefreshing;
  const footer = () => {
    if (hasPageButton && hasNextPage) {
      return <NextPage isLoading={isFetchingNextPage} onPress={loadNext} />;
    }
    return isLoading ? <Loading /> : null;
  };
  return (
    <View style={styles.screen}>
      <RefreshStatusIndicator status={status} />
      <LongList
        data={entries}
        rowHeight={ROW_HEIGHT}
        keyExtractor={keyOfEntry}
        renderItem={renderEntry}
        ListHeaderComponent={
          <>
            {header}
            {isEmpty && (isOffline || hasNeverLoaded) ? (
              <NetworkRetry onRetry={refresh} />
            ) : !isEmpty && (isOffline || hasFailed) ? (
              <RetryAboveRows onRetry={refresh} />
            ) : (
              isKnownEmpty && (emptyNotice ?? <NoTransaction isSyncing={isSyncing} />)
            )}
          </>
        }
        ListFooterComponent={footer()}
        onEndReached={hasPageButton ? undefined : loadNext}
        {...fill}
        refreshControl={
          <RefreshControl
            {...hiddenRefreshControlProps}
            refreshing={isInUse && isRefreshing}
            onRefresh={refresh}
          />
        }
        showsVerticalScrollIndicator={false}
        style={styles.screen}
        contentContainerStyle={[styles.content, contentStyle]}
      />
    </View>
  );
}

/** The height of most rows. */
const ROW_HEIGHT = 64;

const keyOfEntry = ({ key }: HistoryEntry<unknown>): string => key;

type RowProps = { row: unknown; render: (row: unknown) => ReactElement };

/** Compares rows by value, so that a new row at the top doesn't rerender the others. */
const Row = memo(
  ({ row, render }: RowProps) => render(row),
  (old, next) => old.render === next.render && replaceEqualDeep(old.row, next.row) === old.row,
);

const DayTitle = memo(function DayTitle({ title }: { title: string }) {
  const { colorScheme } = useColorMode();
  return (
    <Text role="heading" style={[styles.day, { color: colorScheme.text }]}>
      {title}
    </Text>
  );
});

const Loading = () => (
  <View style={styles.loading}>
    <LoadingIndicator size={24} />
  </View>
);

function NextPage({ isLoading, onPress }: { isLoading: boolean; onPress: () => void }) {
  const { t } = useTranslation();
  return (
    <View style={styles.next}>
      <OutlinedButton frame="neutral" disabled={isLoading} onPress={onPress}>
        {t(isLoading ? "common:loading" : "vexa:transactions.loadMore")}
      </OutlinedButton>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: PAGE_COLUMN,
  day: {
    paddingTop: 16,
    paddingBottom: 4,
    paddingHorizontal: SCREEN_PADDING,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  loading: { paddingVertical: 24 },
  next: { paddingVertical: 16, paddingHorizontal: SCREEN_PADDING },
});
