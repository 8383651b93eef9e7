import { useEffect, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { changeAppStatusBarStyle } from "@/base/settings/statusBar";
import { useColorMode } from "@/base/settings/useColorMode";
import { NetworkEdgeBadges } from "./NetworkEdgeBadges";

/** The frame of the main stack: the status bar above it in its colours, the network's badges over its edge. */
export function StatusBarWrapper({ children }: { children: ReactNode }) {
  const { colorMode } = useColorMode();
  useEffect(() => changeAppStatusBarStyle(colorMode), [colorMode]);
  return (
    <View style={styles.frame}>
      {children}
      <NetworkEdgeBadges />
    </View>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1 } });
