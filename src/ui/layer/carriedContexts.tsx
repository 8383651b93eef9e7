import { NavigationContext, NavigationRouteContext } from "@react-navigation/native";
import { use, type ReactNode } from "react";
import { ConfirmContext } from "../confirm/confirmContext";

/**
 * A layer is rendered by its host, outside the screen that opened it, and would lose that screen's contexts. This
 * passes them on. If a sheet or dialog needs another provider that is below the host, add it here.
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
