import { useRef, useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { twoDigits } from "@/base/dates/countdown";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { Text } from "@/ui/text/Text";
import { FieldBox } from "./FieldBox";

type Props = {
  title: string;
  placeholder: string;
  /** "2001-12-31", or empty. */
  value: string;
  minYear: number;
  maxYear: number;
  onChange: (date: string) => void;
};

const daysIn = (year: number, month: number) => new Date(year, month, 0).getDate();
const numbersTo = (count: number) =>
  Array.from({ length: Math.max(0, count) }, (_, index) => index + 1);

type Day = { year: number; month: number; day: number };

function dayOf(date: string): Day | undefined {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(date) ?? [];
  return year ? { year: Number(year), month: Number(month), day: Number(day) } : undefined;
}

/** Lets the user choose a date by year, month, and day. */
export function BrelDateField({ title, placeholder, value, minYear, maxYear, onChange }: Props) {
  const { t } = useTranslation("common");
  const { bottom } = useSafeAreaInsets();
  const [isOpen, setIsOpen] = useState(false);
  /** What the user has picked since the sheet was opened. */
  const [choice, setChoice] = useState<Day>();
  const { year, month, day } = choice ?? dayOf(value) ?? { year: maxYear, month: 1, day: 1 };
  const length = daysIn(year, month);
  // If the new month is shorter, the 31st becomes its last day.
  const chosenDay = Math.min(day, length);
  const date = [year, twoDigits(month), twoDigits(chosenDay)].join("-");
  const close = () => {
    setIsOpen(false);
    setChoice(undefined);
  };
  return (
    <>
      <FieldBox
        label={title}
        text={value || undefined}
        placeholder={placeholder}
        onPress={() => setIsOpen(true)}
      />
      <BottomSheetDrawer visible={isOpen} label={title} onClose={close}>
        <BottomSheetModalHeader
          title={title}
          actionLabel={t("cancel")}
          onPressActionButton={close}
        />
        <View style={styles.columns}>
          <Column
            values={numbersTo(maxYear - minYear + 1).map((offset) => maxYear + 1 - offset)}
            chosen={year}
            onChoose={(next) => setChoice({ year: next, month, day })}
          />
          <Column
            values={numbersTo(12)}
            chosen={month}
            onChoose={(next) => setChoice({ year, month: next, day })}
          />
          <Column
            values={numbersTo(length)}
            chosen={chosenDay}
            onChoose={(next) => setChoice({ year, month, day: next })}
          />
        </View>
        <Button
          onPress={() => {
            onChange(date);
            close();
          }}
          style={{ margin: SCREEN_PADDING, marginBottom: bottom + SCREEN_PADDING }}
        >
          {date}
        </Button>
      </BottomSheetDrawer>
    </>
  );
}

type ColumnProps = { values: number[]; chosen: number; onChoose: (value: number) => void };

function Column({ values, chosen, onChoose }: ColumnProps) {
  const { colorScheme } = useColorMode();
  const list = useRef<ScrollView>(null);
  const showChoice = () => {
    const y = Math.max(0, values.indexOf(chosen) - 2) * TOUCH_SIZE;
    list.current?.scrollTo({ y, animated: false });
  };
  return (
    <ScrollView
      ref={list}
      style={styles.column}
      showsVerticalScrollIndicator={false}
      // Runs when the sheet opens, but not when the user picks another value.
      onLayout={showChoice}
    >
      {values.map((value) => {
        const isChosen = value === chosen;
        return (
          <Pressable
            key={value}
            role="radio"
            aria-checked={isChosen}
            onPress={() => onChoose(value)}
            {...pressOnSpace(() => onChoose(value))}
            style={[styles.entry, isChosen && { backgroundColor: colorScheme.primary }]}
          >
            <Text
              style={[styles.text, { color: isChosen ? colorScheme.textOnDark : colorScheme.text }]}
            >
              {twoDigits(value)}
            </Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  columns: { flexDirection: "row", gap: 8, height: 240, padding: SCREEN_PADDING },
  column: { flex: 1 },
  entry: { height: TOUCH_SIZE, alignItems: "center", justifyContent: "center", borderRadius: 8 },
  text: { fontFamily: "IBMPlexMono", fontSize: 16, lineHeight: 24 },
});
