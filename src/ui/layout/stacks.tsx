/*
 * Views that space their children in a column or a row; the caller's `style` comes last, so it
 * wins over `spacing`.
 */
import { StyleSheet, View, type ViewProps } from "react-native";

type Props = ViewProps & { spacing?: number };

export const VerticalStack = ({ spacing = 10, style, ...rest }: Props) => (
  <View {...rest} style={[{ gap: spacing }, style]} />
);

export const HorizontalStack = ({ spacing, style, ...rest }: Props) => (
  <View {...rest} style={[styles.row, { gap: spacing }, style]} />
);

const styles = StyleSheet.create({ row: { flexDirection: "row" } });
