import { StyleSheet, View } from "react-native";
import { LongList } from "@/ui/lists/LongList";
import type { LongListProps } from "@/ui/lists/longList.types";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { hiddenRefreshControlProps } from "@/ui/refresh/hiddenRefreshControlProps";
import { RefreshControl } from "@/ui/refresh/RefreshControl";
import { RefreshStatusIndicator } from "@/ui/refresh/RefreshStatusIndicator";
import { useRefreshStatus } from "@/ui/refresh/useRefreshStatus";

type Query = { refetch: () => Promise<{ isError: boolean }> };
type Props<Item> = LongListProps<Item> & {
  /** Refetched when the user pulls down the list. */
  queries: readonly Query[];
  /** Also called when the user pulls. The refresh doesn't wait for it. */
  onPull?: () => void;
};

/** A list with pull-to-refresh that shows whether the refresh succeeded. */
export function RefreshableList<Item>({ queries, onPull, ...list }: Props<Item>) {
  const { status, run, isRefreshing } = useRefreshStatus();
  const refresh = () =>
    run(async () => {
      onPull?.();
      const results = await Promise.all(queries.map(({ refetch }) => refetch()));
      if (results.some(({ isError }) => isError)) throw new Error("Not refreshed");
    });
  return (
    <View style={styles.area}>
      <LongList
        showsVerticalScrollIndicator={false}
        {...list}
        refreshControl={
          <RefreshControl
            {...hiddenRefreshControlProps}
            refreshing={isRefreshing}
            onRefresh={refresh}
          />
        }
        style={styles.area}
        contentContainerStyle={[styles.content, list.contentContainerStyle]}
      />
      <RefreshStatusIndicator status={status} />
    </View>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1 },
  content: { ...PAGE_COLUMN, padding: SCREEN_PADDING },
});
