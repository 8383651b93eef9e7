import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";

type Props = {
  /** A payment of this order was begun before: "sending" until the node has taken it. */
  recovery: { stage: "sending" | "submitted"; request: { orderId: string } };
  onViewOrder?: () => void;
};

/** Keeps the user from paying a shop's order twice. */
export function MerchantPaymentRecoveryNotice({ recovery, onViewOrder }: Props) {
  const { t } = useTranslation("miningBuy");
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <View aria-live="polite" style={styles.notice}>
      <Text role="heading" style={[styles.title, strong]}>
        {t("recovery.title")}
      </Text>
      <Text style={[styles.text, strong]}>
        {t(recovery.stage === "submitted" ? "recovery.submitted" : "recovery.pending")}
      </Text>
      <Text selectable style={[styles.text, strong]}>
        {recovery.request.orderId}
      </Text>
      {onViewOrder && <Button onPress={onViewOrder}>{t("recovery.viewOrder")}</Button>}
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { gap: 8 },
  title: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  text: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 20 },
});
