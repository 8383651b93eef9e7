import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";

/** Leaves the screen if its asset is no longer sold. */
export function useLeaveIfUnsold(isUnsold: boolean): void {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const isLost = useIsFocused() && isUnsold;
  const leave = useEffectEvent(() => {
    // Another screen may have been opened since the last render.
    if (!navigation.isFocused()) return;
    // The buy screen underneath shows the alert itself.
    const below = navigation.getState()?.routes.at(-2)?.name;
    if (below !== "kavo") systemAlert.show({ message: t("swap.ThisFeatureIsUnderMaintenance") });
    if (navigation.canGoBack()) navigation.goBack();
    else navigation.navigate("home");
  });
  useEffect(() => {
    if (isLost) leave();
  }, [isLost]);
}
