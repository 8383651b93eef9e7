import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useLeaveWhen } from "@/ui/navigation/useLeaveWhen";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";

const AMBER = "#E0A800";

/** Shown if the shop requests a token that the account doesn't hold. */
export function MiningInsufficientBalance() {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  const navigation = useNavigation();
  const paddingBottom = useBottomCtaPadding();
  const from = useCurrentAccount()?.shortAddress;
  // The request from when the screen opened. The store is already empty while the screen closes.
  const [request] = useState(() => useMiningPaymentStore.getState().pendingRequest);
  useLeaveWhen(!request);
  if (!request) return null;
  const { tokenName, amount, to, orderId } = request;
  const back = () => {
    if (!navigation.isFocused()) return;
    useMiningPaymentStore.getState().clear();
    navigation.goBack();
  };
  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={styles.icon}>
          <LineIcon name="alertCircle" size={36} color={AMBER} />
        </View>
        <Text
          variant="h2"
          role="heading"
          style={[styles.text, { color: colorScheme.lightestGray }]}
        >
          {t("own:shop.missing.title")}
        </Text>
        <Text variant="body" style={styles.text}>
          {t("own:shop.missing.subtitle", { tokenName })}
        </Text>
        <SummaryCard style={styles.card}>
          <SummaryRow label={t("own:shop.missing.token")} value={tokenName} />
          <SummaryRow label={t("own:shop.missing.amount")} value={`${amount} ${tokenName}`} />
          <SummaryRow
            label={t("own:shop.missing.balance")}
            value={`0 ${tokenName}`}
            valueColor={red}
          />
          {from && (
            <SummaryRow
              mono
              label={t("own:shop.missing.from")}
              value={truncateWalletAddress(from)}
            />
          )}
          <SummaryRow mono label={t("own:shop.missing.to")} value={truncateWalletAddress(to)} />
          {orderId !== "" && <SummaryRow label={t("own:shop.missing.order")} value={orderId} />}
        </SummaryCard>
        <Text variant="caption" style={styles.text}>
          {t("own:shop.missing.note", { tokenName })}
        </Text>
      </ScrollView>
      <Button style={[styles.back, { marginBottom: paddingBottom }]} onPress={back}>
        {t("common:back")}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { alignItems: "center", gap: 12, padding: SCREEN_PADDING },
  icon: {
    width: 72,
    height: 72,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 36,
    backgroundColor: `${AMBER}26`,
  },
  text: { textAlign: "center" },
  card: { alignSelf: "stretch" },
  back: { marginHorizontal: SCREEN_PADDING },
});
