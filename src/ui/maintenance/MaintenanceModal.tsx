import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { Dialog } from "../layer/Dialog";
import { Text } from "../text/Text";
import { MaintenanceSpinner } from "./MaintenanceSpinner";

/** Tells the user that a feature, such as swaps, is closed for maintenance. */
export function MaintenanceModal({
  visible,
  onConfirm,
}: {
  visible: boolean;
  onConfirm: () => void;
}) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const title = t("swap.maintenanceTitle");
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onConfirm}
      buttons={<Button onPress={onConfirm}>{t("common:confirm")}</Button>}
    >
      <Text
        // Keeps the long word in the title from being split.
        maxFontSizeMultiplier={1.5}
        style={[maintenanceModalStyle.title, { color: colorScheme.lightestGray }]}
      >
        {title}
      </Text>
      <MaintenanceSpinner />
      <Text style={maintenanceModalStyle.description}>
        {t("swap.ThisFeatureIsUnderMaintenance")}
      </Text>
    </Dialog>
  );
}

/** Also used by the notice that replaces the swap form while swaps are closed. */
export const maintenanceModalStyle = StyleSheet.create({
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
  description: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20, textAlign: "center" },
});
