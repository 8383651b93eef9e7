import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";

/** Leads back from a screen whose asset is no longer sold. */
export function useLeaveIfUnsold(isUnsold: boolean): void {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const isLost = useIsFocused() && isUnsold;
  const leave = useEffectEvent(() => {
    // Another screen may have taken its place since it was drawn.
    if (!navigation.isFocused()) return;
    // The form below says it itself.
    const below = navigation.getState()?.routes.at(-2)?.name;
    if (below !== "kavo") systemAlert.show({ message: t("swap.ThisFeatureIsUnderMaintenance") });
    if (navigation.canGoBack()) navigation.goBack();
    else navigation.navigate("home");
  });
  useEffect(() => {
    if (isLost) leave();
  }, [isLost]);
}
