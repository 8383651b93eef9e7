/*
 * Offers a button for the next page of a paged query, and the check that guards each load.
 */
import { StyleSheet } from "react-native";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";

type Paged = {
  hasNextPage: boolean;
  isFetchingNextPage: boolean;
  fetchNextPage: () => unknown;
};

/** Loads the next page, unless there is none or it's already loading. */
export const loadNextPage = ({ hasNextPage, isFetchingNextPage, fetchNextPage }: Paged): void => {
  if (hasNextPage && !isFetchingNextPage) void fetchNextPage();
};

/**
 * The button disappears after the last page. A press goes through the guard above, so pressing
 * during a load doesn't request another page.
 */
export const LoadMore = ({ query, caption }: { query: Paged; caption: string }) =>
  query.hasNextPage ? (
    <OutlinedButton
      loading={query.isFetchingNextPage}
      onPress={() => loadNextPage(query)}
      textStyle={styles.caption}
    >
      {caption}
    </OutlinedButton>
  ) : null;

const styles = StyleSheet.create({ caption: { textTransform: "uppercase" } });
