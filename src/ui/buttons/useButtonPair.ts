import type { ViewStyle } from "react-native";
import { useTextScale } from "../text/useTextScale";

type PairStyle = { row: ViewStyle; button: ViewStyle };

const BESIDE: PairStyle = { row: { flexDirection: "row", gap: 12 }, button: { flex: 1 } };
/** The less important button comes first in the row, so reversing the column puts it at the bottom. */
const ABOVE: PairStyle = { row: { flexDirection: "column-reverse", gap: 8 }, button: {} };

/** Styles for two buttons side by side. With large text they're stacked, since each caption needs the full width. */
export const useButtonPair = (): PairStyle => (useTextScale() > 1.3 ? ABOVE : BESIDE);
