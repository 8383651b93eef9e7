import { useEffect, useEffectEvent, useRef } from "react";
import type { LayoutChangeEvent } from "react-native";

const TOLERANCE = 8;

/**
 * Loads pages until they fill the list: one too short to scroll never comes near its end, where the next page
 * is asked for otherwise. Both functions go to the list.
 */
export function useFillPagedList(
  hasNextPage: boolean,
  isFetchingNextPage: boolean,
  fetchNextPage: () => unknown,
) {
  const heights = useRef({ viewport: 0, content: 0, asked: -1 });
  const check = () => {
    const { viewport, content, asked } = heights.current;
    if (!hasNextPage || isFetchingNextPage || viewport <= 0 || content <= 0) return;
    // A page that added nothing would be asked for again and again.
    if (content > viewport + TOLERANCE || content === asked) return;
    heights.current.asked = content;
    void fetchNextPage();
  };
  const checkAfterPage = useEffectEvent(check);
  useEffect(() => {
    if (!isFetchingNextPage) checkAfterPage();
  }, [isFetchingNextPage]);
  return {
    onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
      heights.current.viewport = nativeEvent.layout.height;
      check();
    },
    onContentSizeChange: (_width: number, height: number) => {
      heights.current.content = height;
      check();
    },
  };
}
