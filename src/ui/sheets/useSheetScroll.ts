import { useRef } from "react";
import type { NativeScrollEvent, NativeSyntheticEvent } from "react-native";

/**
 * For a sheet with a list, so that pulling the list down at its top pulls the sheet: the first is the sheet's
 * `contentScrollOffsetRef`, the second goes to the list.
 */
export function useSheetScroll() {
  const offset = useRef(0);
  const listScroll = {
    scrollEventThrottle: 16,
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      offset.current = nativeEvent.contentOffset.y;
    },
  };
  return [offset, listScroll] as const;
}
