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

/** The fields of a React Query result that are used here. */
type QueryResult = {
  data?: unknown;
  error: unknown;
  isError: boolean;
  errorUpdateCount: number;
  refetch: () => unknown;
};

type Props = {
  /** All queries that the content needs. */
  needs: readonly QueryResult[];
  /** Returns the message for an error. */
  describe: (failure: unknown) => string;
  /** Replaces the error message and the Retry button. */
  failed?: (retry: () => void, failure: unknown, isRetrying: boolean) => ReactNode;
  /** Replaces the spinner. */
  loading?: ReactNode;
  /** Shown if everything has loaded and `isEmpty` is set. */
  empty?: ReactNode;
  isEmpty?: boolean;
  children: ReactNode;
};

/** Whether the query has never had data and its last attempt failed. */
export const hasLoadFailed = (
  query: Pick<QueryResult, "data" | "isError" | "errorUpdateCount">,
): boolean => query.data === undefined && hasFailed(query);

/**
 * Shows whether the content is still loading, couldn't be loaded, or is empty, so that users can tell these apart. Data
 * that was once loaded stays in view, even if later attempts fail.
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
  // Queries also retry by themselves, and the button shouldn't show that.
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
  // Keeps the button from changing its width when the spinner replaces the caption.
  retry: { minWidth: 120 },
});
