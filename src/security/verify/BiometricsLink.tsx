/*
 * Shows a text about a forgotten passcode next to a link that calls `onPress`; the caller has to
 * start the authentication.
 */
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { StepLink } from "./StepLink";

/** Lets a user who forgot the passcode continue with biometrics. */
export function BiometricsLink({ onPress }: { onPress: () => void }) {
  const { t } = useTranslation("common");
  return (
    <View style={styles.row}>
      <Text variant="body">{t("forgotYourPasscode")}</Text>
      <StepLink onPress={onPress}>{t("useBiometrics")}</StepLink>
    </View>
  );
}

/**
 * Wrapping lets the link move below the text when a long translation leaves no room for both.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "center",
    columnGap: 6,
  },
});
