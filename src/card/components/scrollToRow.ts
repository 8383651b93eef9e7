import type { ScrollView, View } from "react-native";

const TOP_MARGIN = 16;

/** This method exists on phones and in browsers, but is missing from their shared types. */
type WithContent = { getInnerViewRef(): View | null };

/** Scrolls a row to just below the top of the page. Does nothing if either no longer exists. */
export function scrollToRow(page: ScrollView | null, row: View | null | undefined): void {
  const content = (page as (ScrollView & WithContent) | null)?.getInnerViewRef();
  content?.measureInWindow((_x, top) =>
    row?.measureInWindow((_, y) =>
      page?.scrollTo({ y: Math.max(0, y - top - TOP_MARGIN), animated: true }),
    ),
  );
}
