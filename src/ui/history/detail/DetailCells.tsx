import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { CopyButton } from "../../copy/CopyButton";
import { LoadingIndicator } from "../../loading/LoadingIndicator";
import { FittedText } from "../../text/FittedText";
import { Text } from "../../text/Text";
import { useTextScale } from "../../text/useTextScale";

/** The details of a transaction, two per row, or one per row if the text is large. */
export const DetailCells = ({ children }: { children: ReactNode }) => (
  <View style={styles.cells}>{children}</View>
);

type Props = {
  label: string;
  /** Next to the label. */
  labelAccessory?: ReactNode;
  value: string;
  mono?: boolean;
  /** The value is still loading. */
  isLoading?: boolean;
  /** The full value, if `value` is shortened. */
  copyValue?: string;
};

export function DetailCell({
  label,
  labelAccessory,
  value,
  mono = false,
  isLoading = false,
  copyValue,
}: Props) {
  const { colorScheme } = useColorMode();
  const isLarge = useTextScale() > 1.3;
  return (
    <View style={[styles.cell, isLarge && styles.alone]}>
      <View style={styles.line}>
        <Text variant="caption">{label}</Text>
        {labelAccessory}
      </View>
      <View style={styles.line}>
        {isLoading ? (
          <LoadingIndicator />
        ) : (
          <FittedText
            style={[styles.value, mono && styles.mono, { color: colorScheme.lightestGray }]}
          >
            {value}
          </FittedText>
        )}
        {copyValue && <CopyButton value={copyValue} size={14} />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cells: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: 20 },
  cell: { width: "47%", gap: 4 },
  alone: { width: "100%" },
  line: { flexDirection: "row", alignItems: "center", minHeight: 20, gap: 2 },
  value: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  // Small enough for a shortened ID to fit next to its button on a phone 360 points wide.
  mono: { fontFamily: "IBMPlexMono", fontSize: 11.5, letterSpacing: -0.35 },
});
