import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { use, type ReactNode } from "react";
import { ConfirmContext } from "../confirm/confirmContext";

/**
 * A layer is drawn by its host, outside the screen that opened it, and would lose that screen's contexts.
 * These go along. A provider below the host that a sheet or dialog reads is added here.
 */
export function useCarriedContexts(): (content: ReactNode) => ReactNode {
  const navigation = use(NavigationContext);
  const route = use(NavigationRouteContext);
  const confirm = use(ConfirmContext);
  return (content) => (
    <NavigationContext value={navigation}>
      <NavigationRouteContext value={route}>
        <ConfirmContext value={confirm}>{content}</ConfirmContext>
      </NavigationRouteContext>
    </NavigationContext>
  );
}
