/*
 * Shows the language, the color mode and, for one wallet, balance tracking as rows of a single
 * card. The route's `source` parameter, passed through `parseSource`, decides whether the last row
 * appears.
 */
import { useRoute, type RouteProp } from "@react-navigation/native";
import { ScrollView, StyleSheet } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Languages } from "@/ui/language/Languages";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { parseSource } from "../settingsSource";
import { BalanceTrackingSetting } from "./BalanceTrackingSetting";
import { ColorModeSetting } from "./ColorModeSetting";
import type { SettingsRoutes } from "./routes";
import { SettingsCard } from "./SettingsCard";

export function Preferences() {
  const { t } = useTranslation("settings");
  // The page can be opened without parameters, so `parseSource` must accept undefined. For a
  // source other than "vexa", the card's last child is `false` instead of a row.
  const { params } = useRoute<RouteProp<SettingsRoutes, "preferences">>();
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text role="heading" variant="caption">
        {t("preferences")}
      </Text>
      <SettingsCard>
        <Languages />
        <ColorModeSetting />
        {parseSource(params?.source) === "vexa" && <BalanceTrackingSetting />}
      </SettingsCard>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 8 },
});
