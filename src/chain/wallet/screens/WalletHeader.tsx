import { useIsFocused } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { isDOLVIdentifier } from "@/app/base/config/dolv";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LoadingIndicator } from "@/ui/kit/loading/LoadingIndicator";
import { SCREEN_PADDING } from "@/ui/kit/measures/measures";
import { Text } from "@/ui/kit/text/Text";
import type { CurrentStatus } from "../../accounts/currentStatus";
import type { UserAccount } from "../../accounts/account";
import { useGetUnitKelvPrice } from "../../price/kelvPriceQueries";
import { tokenAmount } from "../../tokens/tokenAmount";
import { useNVTList } from "../../tokens/tokenQueries";
import { BalanceCard } from "./BalanceCard";
import { NorvaneHomeActionRow } from "./NorvaneHomeActionRow";
import { NVTSection, type Incoming } from "./NVTSection";

type Props = { account: UserAccount; status: CurrentStatus | undefined; incoming: Incoming };

/** What stands above the history of the wallet's home. */
export function WalletHeader({ account, status, incoming }: Props) {
  const isFocused = useIsFocused();
  const kelvPrice = useGetUnitKelvPrice(isFocused);
  const { data } = useNVTList(isFocused);
  const dolv = data?.NVTs.find(({ identifier }) => isDOLVIdentifier(identifier));
  const totalBalance = status?.totalBalance;
  return (
    <View style={styles.header}>
      <View style={styles.inset}>
        <BalanceCard
          account={account}
          totalBalance={totalBalance}
          kelvPrice={kelvPrice}
          dolvAmount={tokenAmount(dolv?.totalBalance, dolv?.unitScale).toFixed()}
        />
        <NorvaneHomeActionRow />
      </View>
      <NVTSection kelvTotalBalance={totalBalance} kelvPrice={kelvPrice} incoming={incoming} />
      <HistoryTitle isSyncing={status?.isFullySynced === false} />
    </View>
  );
}

/** Stands over a history of the main chain. */
export function HistoryTitle({ isSyncing = false }: { isSyncing?: boolean }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.titles}>
      <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {t("welcome.transactions")}
      </Text>
      {isSyncing && (
        <View style={[styles.syncing, { backgroundColor: colorScheme.darkerGray }]}>
          <LoadingIndicator />
          <Text variant="caption" style={styles.syncingText}>
            {t("welcome.syncingBlocksPleaseWait")}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { gap: 12 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
  titles: { gap: 8, paddingTop: 8, paddingHorizontal: SCREEN_PADDING },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24 },
  syncing: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderRadius: 8,
  },
  syncingText: { flexShrink: 1 },
});
