import type { ViewStyle } from "react-native";
import { useTextScale } from "../text/useTextScale";

type PairStyle = { row: ViewStyle; button: ViewStyle };

const BESIDE: PairStyle = { row: { flexDirection: "row", gap: 12 }, button: { flex: 1 } };
/** The lesser button stands first: here it comes to lie below. */
const ABOVE: PairStyle = { row: { flexDirection: "column-reverse", gap: 8 }, button: {} };

/** For two buttons side by side. With large text their captions need the whole width. */
export const useButtonPair = (): PairStyle => (useTextScale() > 1.3 ? ABOVE : BESIDE);
