/*
 * Lets the user reorder rows of equal height, by a long press and a drag or in steps through
 * `moveByKeys`. The object from `createDrag` follows the finger outside React; only a change of
 * the target row reaches the state, which makes the other rows step aside. On release the caller
 * gets the whole reordered array. The list keeps no order of its own, so the caller must pass the
 * new one back as `items`.
 */
import { useEffect, useRef, useState, type ReactNode, type RefObject } from "react";
import { Animated, PanResponder, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { nativeDriver } from "@/ui/kit/motion/nativeDriver";
import { useOwnPulls } from "@/ui/kit/pull/useOwnPulls";
import { moveByKeys } from "./moveByKeys";

type Props<Item> = {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** All rows are as high as this. */
  rowHeight: number;
  /** The row starts `drag` at a long press, and ends it with `drop` when the finger leaves without moving. */
  renderRow: (item: Item, handle: { drag: () => void; drop: () => void }) => ReactNode;
  onReorder: (items: Item[]) => void;
  /** Kept at how far the list is scrolled. */
  scrollOffsetRef: RefObject<number>;
};

type Drag = { from: number; to: number };

/**
 * The row is taken out before it's put in, so `to` is its place in the result: A, B, C, D from 0
 * to 2 gives B, C, A, D. The copy leaves `items` unchanged.
 */
function moved<Item>(items: readonly Item[], { from, to }: Drag): Item[] {
  const order = [...items];
  order.splice(to, 0, ...order.splice(from, 1));
  return order;
}

type Options = {
  rowHeight: number;
  /** How many rows there are. */
  count: number;
  onChange: (drag: Drag | undefined) => void;
  onDrop: (drag: Drag) => void;
};

/**
 * Made once per list, so the handlers and the animated value stay the same throughout a gesture.
 * The handlers read `drag` here and not from React's state, which changes only with the next
 * render.
 */
function createDrag(first: Options) {
  let options = first;
  let drag: Drag | undefined;
  let isMoving = false;
  const down = new Animated.Value(0);
  const change = (next: Drag | undefined) => {
    drag = next;
    options.onChange(next);
  };
  const end = () => {
    // Kept because the next lines clear the drag before the new order is reported. A row dropped
    // in its own place reports nothing.
    const last = drag;
    isMoving = false;
    change(undefined);
    down.setValue(0);
    if (last && last.from !== last.to) options.onDrop(last);
  };
  const { panHandlers } = PanResponder.create({
    // Ahead of the sheet around the list, which would take a movement down for a wish to close it.
    onMoveShouldSetPanResponderCapture: () => (isMoving = drag !== undefined),
    onPanResponderTerminationRequest: () => false,
    onPanResponderMove: (_, { dy }) => {
      down.setValue(dy);
      if (!drag) return;
      // With rows 70 high, a row dragged from place 1 by 110 gets round(1 + 1.57) = 3. In a list
      // of three it's then held at 2, the last place.
      const to = Math.round(drag.from + dy / options.rowHeight);
      const inside = Math.min(Math.max(to, 0), options.count - 1);
      if (inside !== drag.to) change({ ...drag, to: inside });
    },
    onPanResponderRelease: end,
    onPanResponderTerminate: end,
  });
  return {
    down,
    panHandlers,
    isActive: () => drag !== undefined,
    begin: (from: number) => change({ from, to: from }),
    /** The finger has left without moving. */
    drop: () => {
      // Once the list takes over the touch, the row's press ends and calls this too. `isMoving`
      // keeps that from ending the drag.
      if (drag && !isMoving) change(undefined);
    },
    update: (next: Options) => {
      options = next;
    },
  };
}

/** A list whose rows change places under the finger. */
export function DragList<Item>({
  items,
  keyOf,
  rowHeight,
  renderRow,
  onReorder,
  scrollOffsetRef,
}: Props<Item>) {
  const [drag, setDrag] = useState<Drag>();
  const area = useRef<View>(null);
  const options: Options = {
    rowHeight,
    count: items.length,
    onChange: setDrag,
    onDrop: (done) => onReorder(moved(items, done)),
  };
  const [{ panHandlers, down, isActive, begin, drop, update }] = useState(() =>
    createDrag(options),
  );
  // Runs after each render, as the drag object would otherwise keep the first render's `items` and
  // drop rows into an outdated order.
  useEffect(() => update(options));
  useOwnPulls(area, isActive);

  // Rows between the old and the new place move by one height to fill the gap. From 1 to 3, rows 2
  // and 3 go up; from 3 to 1, rows 1 and 2 go down.
  const shiftOf = (at: number) => {
    if (!drag || at === drag.from) return 0;
    if (at > drag.from && at <= drag.to) return -rowHeight;
    return at < drag.from && at >= drag.to ? rowHeight : 0;
  };
  return (
    <View ref={area} {...panHandlers} style={styles.area}>
      <ScrollView
        scrollEnabled={!drag}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => {
          scrollOffsetRef.current = nativeEvent.contentOffset.y;
        }}
      >
        {items.map((item, at) => (
          <Row
            key={keyOf(item)}
            height={rowHeight}
            shift={shiftOf(at)}
            isSettled={!drag}
            carriedBy={drag?.from === at ? down : undefined}
            onMove={(steps) => {
              const to = at + steps;
              if (to >= 0 && to < items.length) onReorder(moved(items, { from: at, to }));
            }}
          >
            {renderRow(item, { drag: () => begin(at), drop })}
          </Row>
        ))}
      </ScrollView>
    </View>
  );
}

type RowProps = {
  height: number;
  shift: number;
  /** Nothing is dragged: each row stands where it belongs, at once. */
  isSettled: boolean;
  carriedBy: Animated.Value | undefined;
  onMove: (steps: number) => void;
  children: ReactNode;
};

function Row({ height, shift, isSettled, carriedBy, onMove, children }: RowProps) {
  const { colorScheme } = useColorMode();
  const [aside] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const step = Animated.timing(aside, {
      toValue: shift,
      duration: isSettled ? 0 : 150,
      useNativeDriver: nativeDriver,
    });
    step.start();
    return () => step.stop();
  }, [aside, shift, isSettled]);
  // The carried row follows the finger. After a drop the rows have no transform, since the new
  // order already puts them in place and a leftover shift would be added to it.
  const transform = carriedBy
    ? [{ translateY: carriedBy }, { scale: 1.03 }]
    : isSettled
      ? []
      : [{ translateY: aside }];
  return (
    <Animated.View
      {...moveByKeys(onMove)}
      style={[
        { height, transform },
        carriedBy && [styles.carried, { backgroundColor: colorScheme.darkerGray }],
      ]}
    >
      {children}
    </Animated.View>
  );
}

const styles = StyleSheet.create({ area: { flexShrink: 1 }, carried: { zIndex: 1 } });
