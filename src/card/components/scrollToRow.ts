import type { ScrollView, View } from "react-native";

const TOP_MARGIN = 16;

/** Phone and browser have it; their shared types don't. */
type WithContent = { getInnerViewRef(): View | null };

/** Brings a part of a page below its upper edge. Nothing happens when either has gone. */
export function scrollToRow(page: ScrollView | null, row: View | null | undefined): void {
  const content = (page as (ScrollView & WithContent) | null)?.getInnerViewRef();
  content?.measureInWindow((_x, top) =>
    row?.measureInWindow((_, y) =>
      page?.scrollTo({ y: Math.max(0, y - top - TOP_MARGIN), animated: true }),
    ),
  );
}
