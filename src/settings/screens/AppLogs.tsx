/*
 * Shows the entries of the newest log page by page and saves the text of all logs on request. The
 * entries are read once, when the screen mounts, whereas an export reads the logs anew each time.
 * Entry draws a single item with its title, a copy button and a tree of its body.
 */
import { format } from "date-fns/format";
import { useEffect, useState } from "react";
import { FlatList, StyleSheet, View } from "react-native";
import { ITEMS_PER_PAGE } from "@/base/config/constants";
import type { LogEntry } from "@/base/log/logEntries";
import { readAllLogs, readNewestLog } from "@/base/log/readLogs";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { textExport } from "@/platform/textExport";
import { Button } from "@/ui/buttons/Button";
import { CopyButton } from "@/ui/copy/CopyButton";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { JsonTree } from "./JsonTree";

/** Shows the newest log file, and exports all of them for support. */
export function AppLogs() {
  const { t } = useTranslation("settings");
  const bottomPadding = useBottomCtaPadding();
  // Undefined until the log has been read, which keeps the loading indicator in the footer. An
  // empty array means that reading is over.
  const [entries, setEntries] = useState<LogEntry[]>();
  const [shown, setShown] = useState(ITEMS_PER_PAGE);
  const [isExporting, setIsExporting] = useState(false);

  useEffect(() => {
    // An unreadable log shows as empty. Exporting it reports the error.
    readNewestLog().then(setEntries, () => setEntries([]));
  }, []);

  const showToast = (type: "success" | "error", text1: string) =>
    // Keeps the toast above the button.
    toast.show({ type, text1, position: "bottom", bottomOffset: bottomPadding + TOUCH_SIZE + 12 });
  const exportAll = async () => {
    setIsExporting(true);
    try {
      const name = format(new Date(), "dd-MMM-yyyy-HH-mm-ss");
      // A falsy result ends the export without a toast. Errors from reading and from saving both
      // end up in the catch below.
      if (!(await textExport.save(name, await readAllLogs()))) return;
      showToast("success", t("logFileExportedSuccessfully"));
    } catch {
      showToast("error", t("logFileExportFailed"));
    } finally {
      // Also runs after the early return above, so the button doesn't keep loading.
      setIsExporting(false);
    }
  };

  return (
    <View style={styles.screen}>
      <FlatList
        data={entries?.slice(0, shown)}
        keyExtractor={(_, index) => String(index)}
        renderItem={({ item }) => <Entry {...item} />}
        onEndReachedThreshold={0.5}
        onEndReached={() => {
          // Stops growing once everything is shown. With pages of 20 and 45 entries, `shown` would
          // go from 20 to 40 to 60 and stay there.
          if (shown < (entries?.length ?? 0)) setShown(shown + ITEMS_PER_PAGE);
        }}
        ListFooterComponent={entries ? null : <LoadingIndicator size="small" />}
        contentContainerStyle={styles.list}
      />
      <View style={[styles.bottom, { paddingBottom: bottomPadding }]}>
        <Button loading={isExporting} onPress={() => void exportAll()}>
          {t("exportLogFile")}
        </Button>
      </View>
    </View>
  );
}

/**
 * The body is copied inside an array because JSON.stringify gives no string for undefined alone,
 * while [undefined] becomes "[null]". Errors differ from other entries only in the color of the
 * title.
 */
function Entry({ title, isError, body }: LogEntry) {
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  const color = isError ? red : colorScheme.lightestGray;
  return (
    <View style={[styles.entry, { borderBottomColor: colorScheme.modalDivider }]}>
      <View style={styles.header}>
        <Text style={[styles.title, { color }]}>{title}</Text>
        <CopyButton value={JSON.stringify([body])} color={colorScheme.text} />
      </View>
      <JsonTree value={body} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  list: { paddingHorizontal: SCREEN_PADDING },
  entry: { paddingTop: 12, paddingBottom: 4, borderBottomWidth: 1 },
  header: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { flex: 1, fontFamily: "Manrope_Bold", fontSize: 13, lineHeight: 18 },
  bottom: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
