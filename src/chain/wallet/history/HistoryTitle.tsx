/*
 * Shows the title of the transaction list and, while `isSyncing` is true, a box under it with a
 * spinner and a request to wait. It is memoized, so a parent's render alone doesn't redraw it as
 * long as that flag stays the same.
 */
import { memo } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SectionTitle } from "@/ui/home/SectionTitle";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/** The heading above a history on the main chain. */
export const HistoryTitle = memo(function HistoryTitle({
  isSyncing = false,
}: {
  isSyncing?: boolean;
}) {
  // Bound to the "wallet" namespace, so the keys below go without its prefix.
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.titles}>
      <SectionTitle>{t("welcome.transactions")}</SectionTitle>
      {isSyncing && (
        <View style={[styles.syncing, { backgroundColor: colorScheme.darkerGray }]}>
          <LoadingIndicator />
          <Text variant="caption" style={styles.syncingText}>
            {t("welcome.syncingBlocksPleaseWait")}
          </Text>
        </View>
      )}
    </View>
  );
});

/**
 * `syncingText` may shrink so that a long translation wraps beside the spinner instead of running
 * out of the row.
 */
const styles = StyleSheet.create({
  titles: { gap: 8 },
  syncing: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    marginHorizontal: SCREEN_PADDING,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: 8,
  },
  syncingText: { flexShrink: 1 },
});
