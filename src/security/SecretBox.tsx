import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { ScreenGuard } from "./lock/ScreenGuard";
import { useShownSecret } from "./lock/shownSecret";

/** Shows a full recovery phrase or private key. It can't be selected, and screenshots are blocked. */
export function SecretBox({ secret }: { secret: string | undefined }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const shown = useShownSecret(secret);
  const colors = { backgroundColor: colorScheme.inputBg, borderColor: colorScheme.inputBorder };
  return (
    <ScreenGuard style={[styles.box, colors]}>
      {secret ? (
        <Text style={[styles.secret, { color: colorScheme.lightestGray }]}>{shown}</Text>
      ) : (
        <Text variant="body">{t("secureVault.missingMessage")}</Text>
      )}
    </ScreenGuard>
  );
}

const styles = StyleSheet.create({
  box: { padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
  secret: { fontFamily: "IBMPlexMono", fontSize: 16, lineHeight: 26, userSelect: "none" },
});
