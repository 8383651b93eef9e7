import { Pressable, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { TradeColors } from "./tradeTheme";
import { TradeText } from "./TradeText";

/** The title and the close button of a sheet or dialog. */
export function SheetHeader({ title, onClose }: { title: string; onClose: () => void }) {
  const { t } = useTranslation("common");
  return (
    <View style={styles.head}>
      <TradeText role="heading" variant="title" style={styles.title}>
        {title}
      </TradeText>
      <Pressable
        role="button"
        aria-label={t("announcement.close")}
        onPress={onClose}
        style={styles.close}
      >
        <LineIcon name="close" size={24} color={TradeColors.textGrey} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  title: { flexShrink: 1 },
  close: { width: TOUCH_SIZE, height: TOUCH_SIZE, alignItems: "center", justifyContent: "center" },
});
