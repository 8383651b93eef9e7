import { useRef } from "react";
import type { NativeScrollEvent, NativeSyntheticEvent } from "react-native";

/**
 * For a sheet with a list, so that pulling the list down when it's at its top pulls the sheet. Pass the first value to
 * the sheet as `contentScrollOffsetRef`, and spread the second one on the list.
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
