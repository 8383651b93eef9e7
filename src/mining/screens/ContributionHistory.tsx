import { useRoute, type RouteProp } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { LongList } from "@/ui/lists/LongList";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { EmptyState } from "../components/EmptyState";
import { ContributionRow } from "../components/HistoryRows";
import { LoadMore, loadNextPage } from "../components/LoadMore";
import { PoolQueryBoundary } from "../components/PoolQueryBoundary";
import { useRewardByBlockRangeQuery } from "../pool/miningQueries";
import { rowsOf, type BlockRangeReward } from "../pool/poolSchemas";
import type { MiningRoutes } from "./routes";

export function ContributionHistory() {
  const { t } = useTranslation("mining");
  const { params } = useRoute<RouteProp<MiningRoutes, "miningContributionHistory">>();
  const history = useRewardByBlockRangeQuery(params.username);
  const rows = rowsOf(history.data?.pages);
  return (
    <View style={styles.screen}>
      <PoolQueryBoundary
        needs={params.username ? [history] : []}
        isEmpty={rows.length === 0}
        empty={<EmptyState icon="receipt" text={t("history.empty")} />}
      >
        <LongList
          data={rows}
          keyExtractor={({ id }, index) => id ?? String(index)}
          rowHeight={76}
          renderItem={renderReward}
          onEndReached={() => loadNextPage(history)}
          ListFooterComponent={<LoadMore query={history} caption={t("history.loadMore")} />}
          style={styles.list}
          contentContainerStyle={styles.content}
        />
      </PoolQueryBoundary>
    </View>
  );
}

const shareOf = ({ shareCount, totalCount }: BlockRangeReward) =>
  shareCount === undefined || !totalCount ? "" : `${((shareCount / totalCount) * 100).toFixed(2)}%`;

const renderReward = ({ item }: { item: BlockRangeReward }) => (
  <ContributionRow
    startHeight={item.startHeight}
    endHeight={item.endHeight}
    updatedAt={Math.floor(Date.parse(item.createdAt ?? "") / 1000)}
    estimatedOrPayoutBaseUnits={item.payoutAmount}
    sharePercentage={shareOf(item)}
  />
);

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: "center" },
  list: { flex: 1 },
  content: { ...PAGE_COLUMN, padding: SCREEN_PADDING },
});
