import { useEffect, useRef, useState, type ReactNode, type RefObject } from "react";
import { Animated, PanResponder, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { useCapturePulls } from "@/ui/pull/useCapturePulls";
import { keyboardMoveProps } from "./keyboardMoveProps";

type Props<Item> = {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** All rows have this height. */
  rowHeight: number;
  /** The row must call `drag` on a long press, and `drop` if the finger is lifted without having moved. */
  renderRow: (item: Item, handle: { drag: () => void; drop: () => void }) => ReactNode;
  onReorder: (items: Item[]) => void;
  /** Always contains the list's scroll offset. */
  scrollOffsetRef: RefObject<number>;
};

type Drag = { from: number; to: number };

function moveItem<Item>(items: readonly Item[], { from, to }: Drag): Item[] {
  const order = [...items];
  order.splice(to, 0, ...order.splice(from, 1));
  return order;
}

type Options = {
  rowHeight: number;
  /** How many rows there are. */
  count: number;
  /** The list's visible height, and its scroll offset. */
  height: () => number;
  scrolled: () => number;
  onScroll: (to: number) => void;
  onDrop: (drag: Drag) => void;
};

/**
 * While the dragged row extends past the list's edge, each frame scrolls the list by this fraction of the overshoot.
 */
const SCROLL_FACTOR = 0.12;

const clamp = (min: number, value: number, max: number) => Math.max(min, Math.min(value, max));

function createDrag(onChange: (drag: Drag | undefined) => void) {
  /** Updated after every render, so it's set before the user can touch the list. */
  let options!: Options;
  let drag: Drag | undefined;
  let isMoving = false;
  let initialScroll = 0;
  let fingerOffset = 0;
  let frame = 0;
  const offsetY = new Animated.Value(0);
  const change = (next: Drag | undefined) => {
    drag = next;
    onChange(next);
  };
  const carry = ({ from, to }: Drag) => {
    const { rowHeight, count, scrolled } = options;
    const distance = fingerOffset + scrolled() - initialScroll;
    offsetY.setValue(distance);
    const next = clamp(0, Math.round(from + distance / rowHeight), count - 1);
    if (next !== to) change({ from, to: next });
  };
  const scrollAlong = () => {
    if (!drag) return;
    const { rowHeight, count, height, scrolled, onScroll } = options;
    const top = drag.from * rowHeight - initialScroll + fingerOffset;
    const below = top + rowHeight - height();
    const overshoot = clamp(-rowHeight, top, 0) + clamp(0, below, rowHeight);
    const to = clamp(0, scrolled() + overshoot * SCROLL_FACTOR, count * rowHeight - height());
    if (to !== scrolled()) {
      onScroll(to);
      carry(drag);
    }
    frame = requestAnimationFrame(scrollAlong);
  };
  const end = () => {
    const last = drag;
    isMoving = false;
    change(undefined);
    offsetY.setValue(0);
    if (last && last.from !== last.to) options.onDrop(last);
  };
  const { panHandlers } = PanResponder.create({
    // Captures the gesture before the sheet around the list can. Otherwise, dragging a row down would close the sheet.
    onMoveShouldSetPanResponderCapture: () => (isMoving = drag !== undefined),
    onPanResponderTerminationRequest: () => false,
    onPanResponderMove: (_, { dy }) => {
      fingerOffset = dy;
      if (drag) carry(drag);
    },
    onPanResponderRelease: end,
    onPanResponderTerminate: end,
  });
  return {
    offsetY,
    panHandlers,
    isActive: () => drag !== undefined,
    begin: (from: number) => {
      initialScroll = options.scrolled();
      fingerOffset = 0;
      change({ from, to: from });
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(scrollAlong);
    },
    /** Call this if the finger was lifted without having moved. */
    drop: () => {
      if (drag && !isMoving) change(undefined);
    },
    stop: () => cancelAnimationFrame(frame),
    update: (next: Options) => {
      options = next;
    },
  };
}

/** A list whose rows can be reordered by dragging. */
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
  const list = useRef<ScrollView>(null);
  const height = useRef(0);
  const [{ panHandlers, offsetY, isActive, begin, drop, stop, update }] = useState(() =>
    createDrag(setDrag),
  );
  useEffect(() =>
    update({
      rowHeight,
      count: items.length,
      height: () => height.current,
      scrolled: () => scrollOffsetRef.current,
      onScroll: (y) => {
        scrollOffsetRef.current = y;
        list.current?.scrollTo({ y, animated: false });
      },
      onDrop: (done) => onReorder(moveItem(items, done)),
    }),
  );
  useEffect(() => stop, [stop]);
  useCapturePulls(area, isActive);

  const shiftOf = (index: number) => {
    if (!drag || index === drag.from) return 0;
    if (index > drag.from && index <= drag.to) return -rowHeight;
    return index < drag.from && index >= drag.to ? rowHeight : 0;
  };
  return (
    <View
      ref={area}
      {...panHandlers}
      onLayout={({ nativeEvent }) => {
        height.current = nativeEvent.layout.height;
      }}
      style={styles.area}
    >
      <ScrollView
        ref={list}
        scrollEnabled={!drag}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => {
          // While a row is being dragged, `onScroll` above has already set the offset. On phones, this event lags
          // behind.
          if (!isActive()) scrollOffsetRef.current = nativeEvent.contentOffset.y;
        }}
      >
        {items.map((item, index) => (
          <Row
            key={keyOf(item)}
            height={rowHeight}
            shift={shiftOf(index)}
            isSettled={!drag}
            carriedBy={drag?.from === index ? offsetY : undefined}
            onMove={(steps) => {
              const to = index + steps;
              if (to >= 0 && to < items.length) onReorder(moveItem(items, { from: index, to }));
            }}
          >
            {renderRow(item, { drag: () => begin(index), drop })}
          </Row>
        ))}
      </ScrollView>
    </View>
  );
}

type RowProps = {
  height: number;
  shift: number;
  /** No row is being dragged, so rows move into place without an animation. */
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
  const transform = carriedBy
    ? [{ translateY: carriedBy }, { scale: 1.03 }]
    : isSettled
      ? []
      : [{ translateY: aside }];
  return (
    <Animated.View
      {...keyboardMoveProps(onMove)}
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
