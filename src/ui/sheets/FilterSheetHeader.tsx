import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { Text } from "../text/Text";

/** The header of a short sheet with a list's filters. */
export function FilterSheetHeader({ title, onClose }: { title: string; onClose: () => void }) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  return (
    <>
      <View style={[styles.grabber, { backgroundColor: colorScheme.darkGray }]} />
      <View style={styles.header}>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <IconTouch aria-label={t("cancel")} onPress={onClose} style={styles.close}>
          <LineIcon name="close" size={20} color={colorScheme.lightestGray} />
        </IconTouch>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  grabber: { alignSelf: "center", width: 36, height: 4, marginTop: 8, borderRadius: 2 },
  header: { minHeight: 52, alignItems: "center", justifyContent: "center" },
  title: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  close: { position: "absolute", right: 8, top: 4 },
});
