import { useEffect, type ReactNode } from "react";
import { changeAppStatusBarStyle } from "@/base/settings/statusBar";
import { useColorMode } from "@/base/settings/useColorMode";
import { PageColumn } from "@/ui/layout/PageColumn";
import { NetworkEdgeBadges } from "./NetworkEdgeBadges";

/** The frame of the main stack: the status bar above it in its colours, the network's badges over its edge. */
export function StatusBarWrapper({ children }: { children: ReactNode }) {
  const { colorMode } = useColorMode();
  useEffect(() => changeAppStatusBarStyle(colorMode), [colorMode]);
  return (
    <PageColumn colorMode={colorMode}>
      {children}
      <NetworkEdgeBadges />
    </PageColumn>
  );
}
