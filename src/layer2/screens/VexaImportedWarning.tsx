import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/**
 * Warns about a wallet whose key isn't derived from the account's recovery phrase. Use the wallet's address as the
 * `key`, so that closing the warning doesn't hide it for another wallet.
 */
export function VexaImportedWarning() {
  const { t } = useTranslation("vexa");
  const { colorScheme } = useColorMode();
  const [isClosed, setIsClosed] = useState(false);
  if (isClosed) return null;
  return (
    <View role="alert" style={[styles.box, { backgroundColor: colorScheme.bgYellowTransparent }]}>
      <Text variant="caption" style={[styles.text, { color: colorScheme.lightestGray }]}>
        {t("importedAccountWarning", { action: t("createFromKelv") })}
      </Text>
      <IconTouch
        aria-label={t("common:announcement.close")}
        footprint={20}
        onPress={() => setIsClosed(true)}
      >
        <LineIcon name="close" size={18} color={colorScheme.lightestGray} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { flexDirection: "row", gap: 8, padding: 12, borderRadius: RADIUS.card },
  text: { flex: 1 },
});
