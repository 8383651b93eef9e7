import type { ReactNode } from "react";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { RefreshControl } from "@/ui/refresh/RefreshControl";
import { useTradeTheme } from "./tradeTheme";
import { Problem } from "./Problem";
import { TradeText } from "./TradeText";

type Props = {
  /** Shown in place of the content if there's no wallet. */
  missing?: string | false;
  /** Nothing was ever loaded, so the values on the page aren't real. */
  hasLoadFailed?: boolean;
  /** Stays in place when the page scrolls. */
  header?: ReactNode;
  onRefresh?: () => Promise<unknown>;
  children: ReactNode;
};

/**
 * The page of a trading or earning screen: a column that scrolls. With `onRefresh`, users can pull it down to refresh
 * it.
 */
export function TradePage({ missing, hasLoadFailed, header, onRefresh, children }: Props) {
  const { t } = useTranslation("common");
  const { background } = useTradeTheme();
  const { bottom } = useSafeAreaInsets();
  const { formScroll, keyboardHeight } = useFormScroll();
  const [isRefreshing, setIsRefreshing] = useState(false);
  const refresh = async () => {
    setIsRefreshing(true);
    await onRefresh?.().catch(() => undefined);
    setIsRefreshing(false);
  };
  const hasConfig = useServerConfigStore(({ serverConfig }) => serverConfig !== null);
  if (missing) {
    return (
      <View style={[styles.missing, { backgroundColor: background }]}>
        <TradeText tone="grey" variant="strong" style={styles.centred}>
          {/* Without the remote configuration, no wallet can be used, so don't ask the user to create one. */}
          {hasConfig ? missing : t("networkUnstable")}
        </TradeText>
      </View>
    );
  }
  return (
    <View style={[styles.page, { backgroundColor: background }]}>
      {header && <View style={styles.head}>{header}</View>}
      <ScrollView
        {...formScroll}
        // A page that can't be refreshed may contain only text. The page itself must then be focusable, so that it can
        // be scrolled with the keyboard.
        tabIndex={onRefresh ? undefined : 0}
        style={styles.page}
        contentContainerStyle={[styles.content, { paddingBottom: bottom + 20 + keyboardHeight }]}
        refreshControl={
          onRefresh && <RefreshControl refreshing={isRefreshing} onRefresh={() => void refresh()} />
        }
      >
        {hasLoadFailed && <Problem>{t("networkUnstable")}</Problem>}
        {children}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  missing: { flex: 1, alignItems: "center", justifyContent: "center", padding: 32 },
  centred: { textAlign: "center" },
  head: { ...PAGE_COLUMN, padding: SCREEN_PADDING, paddingBottom: 0 },
  content: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
});
