import { useRoute, type RouteProp } from "@react-navigation/native";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import { formatTxDateTime } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { ResultAlert } from "@/ui/loading/ResultAlert";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { GAS_FEE_DEFAULT } from "../../payment/feeRules";
import type { TokenRoutes } from "./routes";

/** The result of minting or burning tokens. */
export function NVTTransactionSummary() {
  const { params } = useRoute<RouteProp<TokenRoutes, "nvtTransactionSummary">>();
  const { t, language } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const goHome = useGoHome();
  const bottomPadding = useBottomCtaPadding();
  const [shownAt] = useState(Date.now);
  const { txHash, timestamp, operation, amount, recipient, nvtSymbol, gasFee } = params;
  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <ResultAlert style={styles.header}>
          <View style={styles.badge}>
            <LineIcon name="check" size={40} color={AppColors.white} strokeWidth={2.4} />
          </View>
          <Text role="heading" style={[styles.title, strong]}>
            {t("nvt.transactionSuccess")}
          </Text>
        </ResultAlert>
        <SummaryCard>
          <SummaryRow label={t("nvt.operation")} value={`${t(`nvt.${operation}`)} ${nvtSymbol}`} />
          <SummaryRow
            emphasized
            label={t("nvt.amount")}
            value={`${formatNumber(amount)} ${nvtSymbol}`}
            valueColor={colorScheme.lightBlue}
          />
          {!!recipient && (
            <SummaryRow
              mono
              label={t("nvt.recipient")}
              value={shortenAddress(recipient)}
              copyValue={recipient}
            />
          )}
          <SummaryRow
            label={t("transactionSummary.gasFee")}
            value={gasFee ?? `${GAS_FEE_DEFAULT} KELV`}
          />
          <SummaryRow
            mono
            label={t("nvt.txHash")}
            value={shortenAddress(txHash)}
            copyValue={txHash}
          />
          <SummaryRow
            label={t("send.transferDate")}
            value={formatTxDateTime({ date: timestamp || shownAt, lng: language })}
          />
        </SummaryCard>
        <Text style={styles.note}>{t("send.pleaseCheckTheStatusLaterInTransactionHistory")}</Text>
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button onPress={() => goHome("wallet")}>{t("common:done")}</Button>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 24 },
  header: { alignItems: "center", gap: 16 },
  badge: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 40,
    backgroundColor: AppColors.amountReceive,
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
  note: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 20, textAlign: "center" },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
