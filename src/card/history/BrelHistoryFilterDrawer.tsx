import { format } from "date-fns/format";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { FilterSheetHeader } from "@/ui/sheets/FilterSheetHeader";
import { Text } from "@/ui/text/Text";
import {
  brelPickRangeDay,
  brelRangeMarks,
  dayOf,
  FIRST_DAY,
  startOf,
  type Day,
} from "./historyRange";
import { MonthCalendar } from "./MonthCalendar";

type Props = {
  visible: boolean;
  /** The range that's currently applied. An empty day means no limit. */
  fromDay: Day;
  toDay: Day;
  onClose: () => void;
  onConfirm: (from: Day, to: Day) => void;
};

/** Lets the user choose which days of a card's history to show. */
export function BrelHistoryFilterDrawer({ visible, ...filter }: Props) {
  const { t } = useTranslation("card");
  const { onClose, fromDay, toDay } = filter;
  return (
    <BottomSheetDrawer
      visible={visible}
      label={t("history.filters")}
      onClose={onClose}
      maxDynamicContentSize={720}
    >
      <FilterSheetHeader title={t("history.filters")} onClose={onClose} />
      {/* Start with the range that's currently applied. */}
      <Picker key={`${fromDay}|${toDay}`} {...filter} />
    </BottomSheetDrawer>
  );
}

const formatDay = (day: Day) => (day ? format(startOf(day), "dd MMM yyyy") : "—");
const RANGE_COLOR = "rgba(20, 108, 255, 0.22)";

function Picker({ fromDay, toDay, onConfirm }: Omit<Props, "visible">) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const { bottom } = useSafeAreaInsets();
  const [[from, to], setPicked] = useState<[Day, Day]>([fromDay, toDay]);
  const [today] = useState(() => dayOf(new Date()));
  const strong = { color: colorScheme.lightestGray };
  const marks = brelRangeMarks(
    from,
    to,
    { color: colorScheme.primary, textColor: colorScheme.textOnDark },
    { color: RANGE_COLOR, textColor: colorScheme.lightestGray },
  );
  return (
    <ScrollView contentContainerStyle={[styles.content, { paddingBottom: bottom + 16 }]}>
      <View style={styles.summary}>
        {(["from", "to"] as const).map((end) => (
          <View key={end} style={styles.end}>
            <Text variant="caption">{t(`history.${end}`)}</Text>
            <Text style={[styles.day, strong]}>{formatDay(end === "from" ? from : to)}</Text>
          </View>
        ))}
      </View>
      <MonthCalendar
        first={to || from || today}
        from={FIRST_DAY}
        to={today}
        marks={marks}
        onPress={(day) => setPicked(brelPickRangeDay(from, to, day))}
      />
      <View style={styles.actions}>
        {!!(fromDay || toDay) && (
          <OutlinedButton frame="neutral" style={styles.action} onPress={() => onConfirm("", "")}>
            {t("history.clear")}
          </OutlinedButton>
        )}
        <Button style={styles.action} onPress={() => onConfirm(from, to)}>
          {t("common:confirm")}
        </Button>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16, paddingHorizontal: SCREEN_PADDING },
  summary: { flexDirection: "row", gap: 12 },
  end: { flex: 1, gap: 2 },
  day: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  actions: { flexDirection: "row", gap: 12 },
  action: { flex: 1 },
});
