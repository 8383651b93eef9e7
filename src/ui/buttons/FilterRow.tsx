import { useRef } from "react";
import { ScrollView, StyleSheet, type StyleProp, type ViewStyle } from "react-native";
import { FilterChip } from "./FilterChip";

type Props<Value extends string | undefined> = {
  filters: readonly { value: Value; label: string }[];
  selected: Value;
  onSelect: (value: Value) => void;
  /** Style of the scrolling content. */
  style?: StyleProp<ViewStyle>;
};

/** The filters above a list. Pressing one scrolls it to the middle, since a mouse can't swipe to the others. */
export function FilterRow<Value extends string | undefined>({
  filters,
  selected,
  onSelect,
  style,
}: Props<Value>) {
  const row = useRef<ScrollView>(null);
  const width = useRef(0);
  const centers = useRef(new Map<Value, number>());
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      onLayout={({ nativeEvent }) => (width.current = nativeEvent.layout.width)}
      style={styles.row}
      contentContainerStyle={[styles.chips, style]}
    >
      {filters.map(({ value, label }) => (
        <FilterChip
          key={value ?? ""}
          isOn={value === selected}
          onLayout={({ nativeEvent: { layout } }) =>
            centers.current.set(value, layout.x + layout.width / 2)
          }
          onPress={() => {
            const x = (centers.current.get(value) ?? 0) - width.current / 2;
            row.current?.scrollTo({ x: Math.max(0, x), animated: true });
            onSelect(value);
          }}
        >
          {label}
        </FilterChip>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexGrow: 0 },
  chips: { gap: 8 },
});
