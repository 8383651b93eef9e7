// Replaces the list of react-native-web, which goes blank when scrolled fast and drops frames even when scrolled
// slowly, because it renders rows one by one and too late. Here only the rows near the visible part exist, and two
// empty boxes take the place of the others.
import { Fragment, memo, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { Dimensions, ScrollView, View } from "react-native";
import type { LongListProps } from "./longList.types";
import { BLOCK_SIZE, blocksOf, blocksWithin, type DrawnBlocks } from "./rowBlocks";

/** How much is rendered above and below the visible part, as a multiple of its height. */
const OVERSCAN = 1;

export function LongList<Item>({
  data,
  keyExtractor,
  renderItem,
  rowHeight,
  ListHeaderComponent,
  ListFooterComponent,
  ListEmptyComponent,
  onEndReached,
  onScroll,
  onLayout,
  ...rest
}: LongListProps<Item>) {
  const blocks = useMemo(() => blocksOf(data), [data]);
  const rows = useRef<View>(null);
  const scroller = useRef<ScrollView>(null);
  const endReachedWith = useRef(0);
  /**
   * The average row height of each block when it was last rendered. Some rows are taller or shorter than `rowHeight`.
   */
  const [drawnHeights] = useState(() => new Map<number, number>());
  const heightOf = (block: number) =>
    (blocks[block]?.length ?? 0) * (drawnHeights.get(block) ?? rowHeight);
  const within = (top: number, bottom: number) =>
    blocksWithin(blocks.length, heightOf, top, bottom);
  const [range, setRange] = useState(() => ({ top: 0, bottom: Dimensions.get("window").height }));
  const drawn: DrawnBlocks = within(range.top, range.bottom);

  const updateRange = () => {
    const view = scroller.current?.getScrollableNode() as HTMLElement | undefined;
    const list = rows.current as unknown as HTMLElement | null;
    // A covered screen has no height.
    if (!view?.clientHeight || !list) return;
    for (let block = drawn.from; block < drawn.to; block += 1) {
      // The first child is the box for the rows above.
      const height = (list.children[block - drawn.from + 1] as HTMLElement | undefined)
        ?.offsetHeight;
      if (height) drawnHeights.set(block, height / (blocks[block]?.length ?? 1));
    }
    const { scrollTop, clientHeight, scrollHeight } = view;
    const top = scrollTop - list.offsetTop - OVERSCAN * clientHeight;
    const bottom = top + (1 + 2 * OVERSCAN) * clientHeight;
    const next = within(top, bottom);
    if (next.from !== drawn.from || next.to !== drawn.to) setRange({ top, bottom });

    const distanceFromEnd = scrollHeight - scrollTop - clientHeight;
    if (distanceFromEnd > clientHeight) endReachedWith.current = 0;
    else if (data.length !== endReachedWith.current) {
      endReachedWith.current = data.length;
      onEndReached?.({ distanceFromEnd });
    }
  };
  const updateRangeForData = useEffectEvent(updateRange);
  // The visible rows are rendered first and the ones around them a frame later, so that a list opens faster.
  useEffect(() => {
    const frame = requestAnimationFrame(() => updateRangeForData());
    return () => cancelAnimationFrame(frame);
  }, [data]);

  return (
    <ScrollView
      {...rest}
      ref={scroller}
      scrollEventThrottle={1}
      onScroll={(event) => {
        updateRange();
        onScroll?.(event);
      }}
      onLayout={(event) => {
        updateRange();
        onLayout?.(event);
      }}
    >
      {ListHeaderComponent}
      {data.length === 0 && ListEmptyComponent}
      <View ref={rows}>
        <View style={{ height: drawn.above }} />
        {blocks.slice(drawn.from, drawn.to).map((items, index) => (
          <Block
            key={drawn.from + index}
            firstIndex={(drawn.from + index) * BLOCK_SIZE}
            items={items}
            keyExtractor={keyExtractor as BlockProps["keyExtractor"]}
            renderItem={renderItem as BlockProps["renderItem"]}
          />
        ))}
        <View style={{ height: drawn.below }} />
      </View>
      {ListFooterComponent}
    </ScrollView>
  );
}

type BlockProps = Pick<LongListProps<unknown>, "keyExtractor" | "renderItem"> & {
  items: readonly unknown[];
  firstIndex: number;
};

const Block = memo(
  function Block({ items, firstIndex, keyExtractor, renderItem }: BlockProps) {
    return (
      <View>
        {items.map((item, index) => (
          <Fragment key={keyExtractor(item, firstIndex + index)}>
            {renderItem({ item, index: firstIndex + index })}
          </Fragment>
        ))}
      </View>
    );
  },
  (before, after) =>
    before.renderItem === after.renderItem &&
    before.items.length === after.items.length &&
    before.items.every((item, index) => item === after.items[index]),
);
