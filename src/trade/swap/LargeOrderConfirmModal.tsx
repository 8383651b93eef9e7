import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { LineIcon } from "@/ui/icons/LineIcon";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  /** Formatted for display. */
  threshold: string;
  sellAmount: string;
  receiveAmount: string;
  onCancel: () => void;
  onConfirm: () => void;
  /** The order can't be placed right now. */
  confirmDisabled: boolean;
};

/** A large sell takes longer, so the user has to confirm that they can wait. The parent hides the sheet. */
export function LargeOrderConfirmModal({
  visible,
  threshold,
  sellAmount,
  receiveAmount,
  onCancel,
  onConfirm,
  confirmDisabled,
}: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const pair = useButtonPair();
  const title = t("swap.largeOrderConfirm.title");
  return (
    <BottomSheetDrawer visible={visible} label={title} onClose={onCancel}>
      <View aria-hidden style={[styles.grabber, { backgroundColor: colorScheme.darkGray }]} />
      <ScrollView contentContainerStyle={styles.content}>
        <View style={styles.badge}>
          <LineIcon name="alert" size={26} color={AMBER} />
        </View>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <Text style={styles.message}>{t("swap.largeOrderConfirm.message", { threshold })}</Text>
        <SummaryCard>
          <SummaryRow label={t("swap.youPay")} value={sellAmount} />
          <SummaryRow label={t("swap.youReceive")} value={receiveAmount} />
        </SummaryCard>
      </ScrollView>
      <View style={[styles.buttons, pair.row]}>
        <OutlinedButton frame="neutral" style={pair.button} onPress={onCancel}>
          {t("common:cancel")}
        </OutlinedButton>
        <Button style={pair.button} disabled={confirmDisabled} onPress={onConfirm}>
          {t("common:continue")}
        </Button>
      </View>
    </BottomSheetDrawer>
  );
}

const AMBER = "#F5A524";

const styles = StyleSheet.create({
  grabber: { alignSelf: "center", width: 40, height: 4, marginTop: 10, borderRadius: 2 },
  content: { gap: 12, padding: 20, paddingBottom: 12 },
  badge: {
    alignSelf: "center",
    width: 52,
    height: 52,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 26,
    backgroundColor: "rgba(245, 165, 36, 0.14)",
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26, textAlign: "center" },
  message: { fontFamily: "Manrope", fontSize: 14, lineHeight: 20, textAlign: "center" },
  buttons: { padding: 20, paddingTop: 8 },
});
