/*
 * Takes the place of the account block if there's no current account, with a heading, a short
 * explanation, the network chip and a button that leads to account setup. The chip matters here
 * because the account block, which otherwise contains it, isn't shown.
 */
import { useNavigation } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/buttons/IconButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { NetworkChip } from "./NetworkChip";

/**
 * Defined outside the component, so it stays the same function across renders and React doesn't
 * remount the icon. The button supplies the color.
 */
const PlusIcon = ({ color }: { color: string }) => <LineIcon name="plus" size={18} color={color} />;

/** Shown if there's no account on this network. The user can switch networks here, too. */
export function SettingsEmptyAccount() {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  return (
    <View style={styles.block}>
      <Text role="heading" variant="h2" style={{ color: colorScheme.lightestGray }}>
        {t("emptyAccount.title")}
      </Text>
      <Text variant="body">{t("emptyAccount.description")}</Text>
      <View style={styles.chip}>
        <NetworkChip />
      </View>
      <IconButton IconLeft={PlusIcon} onPress={() => navigation.navigate("setUpAccount")}>
        {t("emptyAccount.createAccount")}
      </IconButton>
    </View>
  );
}

/**
 * The row direction keeps the chip as wide as its content instead of stretching it across the
 * column.
 */
const styles = StyleSheet.create({
  block: { gap: 8 },
  chip: { flexDirection: "row" },
});
