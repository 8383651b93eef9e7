import { FlatList } from "react-native";
import type { LongListProps } from "./longList.types";

/** A list that scrolls smoothly however long it is. */
export const LongList = <Item,>({ rowHeight, ...rest }: LongListProps<Item>) => (
  <FlatList
    {...rest}
    initialNumToRender={Math.ceil(FIRST_SCREEN / rowHeight)}
    scrollEventThrottle={16}
    onEndReachedThreshold={1}
  />
);

const FIRST_SCREEN = 900;
