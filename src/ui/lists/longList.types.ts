import type { ReactElement } from "react";
import type { FlatListProps, ListRenderItemInfo } from "react-native";

/** What a list of any length takes; the names are those of the platform's own list. */
export type LongListProps<Item> = Pick<
  FlatListProps<Item>,
  "onEndReached" | "onLayout" | "onContentSizeChange" | "onScroll"
> &
  Pick<
    FlatListProps<Item>,
    | "refreshControl"
    | "showsVerticalScrollIndicator"
    | "keyboardShouldPersistTaps"
    | "contentContainerStyle"
    | "style"
    | "testID"
  > & {
    data: readonly Item[];
    keyExtractor: (item: Item, index: number) => string;
    /** Best a function that stays the same: rows are drawn again when it changes. */
    renderItem: (row: Pick<ListRenderItemInfo<Item>, "item" | "index">) => ReactElement | null;
    /** Of most rows; others may differ. */
    rowHeight: number;
    ListHeaderComponent?: ReactElement | null;
    ListFooterComponent?: ReactElement | null;
    ListEmptyComponent?: ReactElement | null;
  };
