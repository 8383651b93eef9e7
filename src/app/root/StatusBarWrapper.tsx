import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { NetworkEdgeBadges } from "./NetworkEdgeBadges";

/** The frame of the main stack, with the network's badges over its edge. */
export const StatusBarWrapper = ({ children }: { children: ReactNode }) => (
  <View style={styles.frame}>
    {children}
    <NetworkEdgeBadges />
  </View>
);

const styles = StyleSheet.create({ frame: { flex: 1 } });
