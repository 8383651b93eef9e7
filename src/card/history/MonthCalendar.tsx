import { addDays } from "date-fns/addDays";
import { addMonths } from "date-fns/addMonths";
import { endOfMonth } from "date-fns/endOfMonth";
import { startOfMonth } from "date-fns/startOfMonth";
import { startOfWeek } from "date-fns/startOfWeek";
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { DATE_LOCALES, formatDate } from "@/base/dates/formatDate";
import { useColorMode } from "@/base/settings/useColorMode";
import type { LanguageCode } from "@/i18n/languages";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { dayOf, startOf, type Day, type RangeMark } from "./historyRange";

type DayStyle = { color: string; textColor: string };

type Props = {
  /** The calendar opens on this day's month. */
  first: Day;
  /** The earliest and latest days that the user can press. The latest is today. */
  from: Day;
  to: Day;
  marks: Partial<Record<Day, RangeMark<DayStyle>>>;
  onPress: (day: Day) => void;
};

const WEEK = 7;

/** The days of one month. Names and the first day of the week follow the app's language. */
export function MonthCalendar({ first, from, to, marks, onPress }: Props) {
  const { t, language: lng } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const [month, setMonth] = useState(() => startOfMonth(startOf(first)));
  const options = { weekStartsOn: DATE_LOCALES[lng as LanguageCode]?.options?.weekStartsOn ?? 0 };
  const start = startOfWeek(month, options);
  const end = endOfMonth(month);
  const days: Date[] = [];
  for (let day = start; day <= end; day = addDays(day, 1)) days.push(day);
  const strong = { color: colorScheme.lightestGray };

  const arrow = (by: number, isEnabled: boolean) => (
    <IconTouch
      aria-label={t(by < 0 ? "back" : "next")}
      aria-disabled={!isEnabled}
      disabled={!isEnabled}
      onPress={() => setMonth(addMonths(month, by))}
      style={{ opacity: isEnabled ? 1 : 0.3 }}
    >
      <LineIcon name={by < 0 ? "back" : "chevronRight"} size={20} color={colorScheme.primary} />
    </IconTouch>
  );
  return (
    <View>
      <View style={styles.header}>
        {arrow(-1, dayOf(month) > from)}
        <Text role="heading" style={[styles.month, strong]}>
          {formatDate({ date: month, lng, formatTemplate: "LLLL yyyy" })}
        </Text>
        {arrow(1, dayOf(end) < to)}
      </View>
      <View style={styles.grid}>
        {days.slice(0, WEEK).map((day) => (
          <View key={day.getDay()} style={styles.cell}>
            <Text style={styles.weekday}>
              {formatDate({ date: day, lng, formatTemplate: "EEEEEE" })}
            </Text>
          </View>
        ))}
        {days.map((date) => {
          const day = dayOf(date);
          // Days of the previous month are left blank.
          if (date < month) return <View key={day} style={styles.cell} />;
          const mark = marks[day];
          const isOutOfRange = day < from || day > to;
          return (
            <Pressable
              key={day}
              role="button"
              aria-label={formatDate({ date, lng, formatTemplate: "PPP" })}
              aria-pressed={mark !== undefined}
              disabled={isOutOfRange}
              onPress={() => onPress(day)}
              style={[
                styles.cell,
                mark && { backgroundColor: mark.color },
                mark?.startingDay && styles.start,
                mark?.endingDay && styles.end,
              ]}
            >
              <Text
                style={[
                  styles.day,
                  strong,
                  day === to && { color: colorScheme.lightBlue },
                  mark && { color: mark.textColor },
                  isOutOfRange && styles.out,
                ]}
              >
                {date.getDate()}
              </Text>
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  month: { fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 24 },
  grid: { flexDirection: "row", flexWrap: "wrap", rowGap: 2 },
  cell: {
    width: `${100 / WEEK}%`,
    height: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
  },
  weekday: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 16 },
  day: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  out: { opacity: 0.3 },
  start: { borderTopLeftRadius: 22, borderBottomLeftRadius: 22 },
  end: { borderTopRightRadius: 22, borderBottomRightRadius: 22 },
});
