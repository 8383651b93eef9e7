import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

/** Needs a `key` for each account. Otherwise, closing it for one account would hide it for the next. */
export function LegacyAccountWarning() {
  const { t } = useTranslation("wallet");
  const [isVisible, setIsVisible] = useState(true);
  if (!isVisible) return null;
  return (
    <View style={styles.box}>
      <Text style={styles.text}>{t("accountOverview.ThisIsALegacyAccount")}</Text>
      <IconTouch
        aria-label={t("common:announcement.close")}
        onPress={() => setIsVisible(false)}
        style={styles.close}
      >
        <LineIcon name="close" size={18} color={AppColors.white} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    marginHorizontal: SCREEN_PADDING,
    paddingLeft: 16,
    borderRadius: RADIUS.card,
    // White text would be hard to read on the palette's warning color.
    backgroundColor: "#8F5A06",
  },
  text: {
    flex: 1,
    paddingVertical: 12,
    color: AppColors.white,
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 19,
  },
  close: { flexShrink: 0 },
});
