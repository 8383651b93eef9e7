import { useEffect, type ReactNode } from "react";
import { changeAppStatusBarStyle } from "@/base/settings/statusBar";
import { useColorMode } from "@/base/settings/useColorMode";
import type { ColorMode } from "@/base/theme/palette";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { PageColumn } from "@/ui/layout/PageColumn";
import type { RouteOf } from "@/ui/navigation/route";
import { appRoutes } from "./navigation/routes";
import { useCurrentRouteName } from "./navigation/useCurrentRouteName";
import { NetworkEdgeBadges } from "./NetworkEdgeBadges";

/** The frame around the main stack, with a matching status bar and the network's badges at the edge. */
export function StatusBarWrapper({ children }: { children: ReactNode }) {
  const { colorMode } = useColorMode();
  const shownMode = useScreenColorMode() ?? colorMode;
  useEffect(() => changeAppStatusBarStyle(shownMode), [shownMode]);
  return (
    <PageColumn colorMode={colorMode}>
      {children}
      <NetworkEdgeBadges />
    </PageColumn>
  );
}

const routes: Partial<Record<string, RouteOf>> = appRoutes;

/**
 * The color mode of the current screen, if it has its own. Undefined while locked, since the lock screen uses the
 * app's.
 */
function useScreenColorMode(): ColorMode | undefined {
  const name = useCurrentRouteName() ?? "";
  const isLocked = useAppLockStore((state) => state.isLocked);
  return isLocked ? undefined : routes[name]?.colorMode;
}
