import { useRef, useState, type ReactNode } from "react";
import { Animated, type RefreshControlProps, type View } from "react-native";
import { usePullDown } from "../pull/usePullDown";

/** How far the user must pull to refresh. The list follows the finger only part of the way. */
const REFRESH_DISTANCE = 90;
const PULL_RATIO = 0.4;
const MAX_OFFSET = 56;

/** Wraps the scrolling list, which passes its own style to this component. */
export function RefreshControl({
  refreshing,
  onRefresh,
  enabled = true,
  style,
  children,
}: RefreshControlProps & { children?: ReactNode }) {
  const area = useRef<View>(null);
  const [translateY] = useState(() => new Animated.Value(0));
  const isAtTop = () => {
    const list = (area.current as unknown as HTMLElement | null)?.firstElementChild;
    return !!list && list.scrollTop <= 0;
  };
  const pull = usePullDown(area, {
    mayPull: () => enabled && !refreshing && isAtTop(),
    onMove: (down) => translateY.setValue(Math.min(MAX_OFFSET, down * PULL_RATIO)),
    onEnd: (down) => {
      Animated.spring(translateY, {
        toValue: 0,
        overshootClamping: true,
        useNativeDriver: false,
      }).start();
      if (down >= REFRESH_DISTANCE) onRefresh?.();
    },
  });
  return (
    <Animated.View ref={area} {...pull} style={[style, { transform: [{ translateY }] }]}>
      {children}
    </Animated.View>
  );
}
