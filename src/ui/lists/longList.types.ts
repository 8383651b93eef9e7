import type { ReactElement } from "react";
import type { FlatListProps, ListRenderItemInfo } from "react-native";

/** The props of a list of any length, named like those of React Native's `FlatList`. */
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
    /** Pass the same function every time if possible: rows rerender when it changes. */
    renderItem: (row: Pick<ListRenderItemInfo<Item>, "item" | "index">) => ReactElement | null;
    /** The height of most rows. Others may differ. */
    rowHeight: number;
    ListHeaderComponent?: ReactElement | null;
    ListFooterComponent?: ReactElement | null;
    ListEmptyComponent?: ReactElement | null;
  };
