import { useNavigation } from "@react-navigation/native";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useBrelCardSession } from "../client/cardClient";

/** Shows the card account's email address, and lets the user switch to another one. */
export function BrelAccountSecurity() {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const email = useBrelCardSession()?.email;
  const rowColors = {
    backgroundColor: colorScheme.darkestGray,
    borderColor: colorScheme.borderSubtle,
  };
  const strong = { color: colorScheme.lightestGray };
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text role="heading" style={styles.caption}>
        {t("accountSecurity.accountInfo")}
      </Text>
      <View style={[styles.row, rowColors]}>
        <View style={styles.texts}>
          <Text style={styles.label}>{t("accountSecurity.email")}</Text>
          <Text selectable style={[styles.value, strong]}>
            {email ?? t("accountSecurity.notBound")}
          </Text>
        </View>
      </View>
      <Text role="heading" style={styles.caption}>
        {t("accountSecurity.securitySettings")}
      </Text>
      <Pressable
        role="button"
        disabled={!email}
        onPress={() => navigation.navigate("brelChangeEmail")}
        style={({ pressed }) => [styles.row, rowColors, pressed && styles.pressed]}
      >
        <View style={styles.texts}>
          <Text style={[styles.value, strong]}>{t("signIn.switchEmail")}</Text>
          <Text style={styles.hint}>{t("accountSecurity.verifyNewEmail")}</Text>
        </View>
        {email && <LineIcon name="chevronRight" size={20} color={colorScheme.text} />}
      </Pressable>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, gap: 8, padding: SCREEN_PADDING },
  caption: { marginTop: 8, fontFamily: "Manrope_600", fontSize: 12, lineHeight: 16 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 80,
    padding: 16,
    borderWidth: 1,
    borderRadius: 16,
  },
  texts: { flex: 1, gap: 4 },
  label: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  value: {
    fontFamily: "Manrope_600",
    fontSize: 16,
    lineHeight: 22,
    overflowWrap: "anywhere",
  } as object,
  hint: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 16 },
  pressed: { opacity: 0.5 },
});
