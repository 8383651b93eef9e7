import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { SCREEN_PADDING } from "../measures/measures";

type Props = {
  /** A `CoinCard`, and a notice about the coin. */
  card: ReactNode;
  /** What can be done with the coin, and the title of its history. */
  children: ReactNode;
};

/** Stands above the history of one coin or token. */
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
