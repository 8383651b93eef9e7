import {
  Children,
  Fragment,
  isValidElement,
  type PropsWithChildren,
  type ReactElement,
  type ReactNode,
} from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { RADIUS } from "../measures/measures";
import { Text } from "../text/Text";
import { summaryColors } from "./summaryColors";

type Props = {
  label?: string;
  headerRight?: ReactElement;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** The rows of a fragment count like the others. */
const rowsOf = (children: ReactNode): ReactNode[] =>
  Children.toArray(children).flatMap((row) =>
    isValidElement<PropsWithChildren>(row) && row.type === Fragment
      ? rowsOf(row.props.children)
      : [row],
  );

/** Rows on a card, a hairline between each two. */
export function SummaryCard({ label, headerRight, style, children }: Props) {
  const { ground, line, faint } = summaryColors[useColorMode().colorMode];
  const rows = rowsOf(children).filter((row) => row !== "");
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor: line }, style]}>
      {(label || headerRight) && (
        <View style={styles.header}>
          <Text style={[styles.label, { color: faint }]}>{label}</Text>
          {headerRight}
        </View>
      )}
      {rows.map((row, at) => (
        <Fragment key={at}>
          {at > 0 && <View style={[styles.line, { backgroundColor: line }]} />}
          {row}
        </Fragment>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 16, paddingVertical: 8, borderWidth: 1, borderRadius: RADIUS.card },
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    paddingVertical: 6,
  },
  label: {
    flexShrink: 1,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  line: { height: StyleSheet.hairlineWidth },
});
