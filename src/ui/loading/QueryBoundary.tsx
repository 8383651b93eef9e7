import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { hasFailed } from "@/base/query/useApiState";
import { useLastFailure } from "@/base/query/useLastFailure";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { useRefreshByUser } from "../refresh/useRefreshByUser";
import { Text } from "../text/Text";
import { LoadingIndicator } from "./LoadingIndicator";

/** A query of the cache. */
type QueryResult = {
  data?: unknown;
  error: unknown;
  isError: boolean;
  errorUpdateCount: number;
  refetch: () => unknown;
};

type Props = {
  /** All that the content needs. */
  needs: readonly QueryResult[];
  /** The words for a failure. */
  describe: (failure: unknown) => string;
  /** In place of those words and "Retry". */
  failed?: (retry: () => void, failure: unknown, isRetrying: boolean) => ReactNode;
  /** In place of the spinner. */
  loading?: ReactNode;
  /** Shown when there is an answer and it holds nothing. */
  empty?: ReactNode;
  isEmpty?: boolean;
  children: ReactNode;
};

/** Whether it has never been answered, and its last try has failed. */
export const hasLoadFailed = (
  query: Pick<QueryResult, "data" | "isError" | "errorUpdateCount">,
): boolean => query.data === undefined && hasFailed(query);

/**
 * Keeps four things apart that look alike from afar: still loading, failed, empty, and content. What was once answered
 * stays in view, whatever becomes of later tries.
 */
export function QueryBoundary({
  needs,
  describe,
  failed,
  loading,
  empty,
  isEmpty = false,
  children,
}: Props) {
  const { t } = useTranslation("common");
  const failedQueries = needs.filter(hasLoadFailed);
  const failure = useLastFailure(failedQueries.find(({ error }) => error != null)?.error);
  // It is asked for again by itself, too, and that is nothing to see.
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(() =>
    Promise.all(failedQueries.map(({ refetch }) => refetch())),
  );
  if (failedQueries.length > 0 && failure !== undefined) {
    const retry = () => void refetchByUser();
    if (failed) return failed(retry, failure, isRefetchingByUser);
    return (
      <View role="alert" style={styles.notice}>
        <Text variant="body" style={styles.text}>
          {describe(failure)}
        </Text>
        <Button loading={isRefetchingByUser} onPress={retry} style={styles.retry}>
          {t("retry")}
        </Button>
      </View>
    );
  }
  if (needs.some(({ data }) => data === undefined)) {
    return (
      loading ?? (
        <View style={styles.notice} testID="still-loading">
          <LoadingIndicator size="large" color={AppColors.primary} />
        </View>
      )
    );
  }
  return isEmpty ? empty : children;
}

const styles = StyleSheet.create({
  notice: { alignItems: "center", justifyContent: "center", gap: 16, padding: 24 },
  text: { textAlign: "center" },
  // As wide with the spinner as with the word.
  retry: { minWidth: 120 },
});
