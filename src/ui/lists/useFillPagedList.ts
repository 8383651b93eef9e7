import { useEffect, useEffectEvent, useRef } from "react";
import type { LayoutChangeEvent } from "react-native";

const TOLERANCE = 8;

/**
 * Loads pages until they fill the list. Scrolling near the end normally loads the next page, but a list too short to
 * scroll never gets there. Pass both functions to the list.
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
    // Also stops if the last page added nothing. Otherwise, such pages would be requested again and again.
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
