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
  /** In place of the content, where there is no wallet. */
  missing?: string | false;
  /** The node has never answered: what shows is not known. */
  isUnread?: boolean;
  /** Does not scroll away. */
  header?: ReactNode;
  onRefresh?: () => Promise<unknown>;
  children: ReactNode;
};

/** The page of a screen of trading and earning: a column that scrolls and can be pulled. */
export function TradePage({ missing, isUnread, header, onRefresh, children }: Props) {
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
          {/* Without the remote configuration nobody's wallet can be used, and nobody has to make one. */}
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
        // A page that is only read can't take the focus elsewhere, without which no key scrolls it.
        tabIndex={onRefresh ? undefined : 0}
        style={styles.page}
        contentContainerStyle={[styles.content, { paddingBottom: bottom + 20 + keyboardHeight }]}
        refreshControl={
          onRefresh && <RefreshControl refreshing={isRefreshing} onRefresh={() => void refresh()} />
        }
      >
        {isUnread && <Problem>{t("networkUnstable")}</Problem>}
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
