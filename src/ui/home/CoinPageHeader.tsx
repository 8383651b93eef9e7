import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { SCREEN_PADDING } from "../measures/measures";

type Props = {
  /** A `CoinCard`, and any notice about the coin. */
  card: ReactNode;
  /** The coin's actions, and the title of its history. */
  children: ReactNode;
};

/** The header above the history of a coin or token. */
export const CoinPageHeader = ({ card, children }: Props) => (
  <View style={styles.head}>
    <View style={styles.inset}>{card}</View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  head: { gap: 12, paddingTop: 8 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
});
