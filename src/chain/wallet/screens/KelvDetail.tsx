import { useIsFocused, useNavigation } from "@react-navigation/native";
import { onlineManager } from "@tanstack/react-query";
import { useMemo, type ComponentProps } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { formatKelv } from "@/app/base/amounts/kelv";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/kit/buttons/IconButton";
import { HistoryList } from "@/ui/kit/history/HistoryList";
import { CoinCard, CoinCardAmount, coinCardStyle } from "@/ui/kit/home/CoinCard";
import { LineIcon, type LineIconName } from "@/ui/kit/icons/LineIcon";
import { SCREEN_PADDING } from "@/ui/kit/measures/measures";
import { maskValue } from "@/ui/kit/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/kit/preferences/useUIPreferencesStore";
import { Text } from "@/ui/kit/text/Text";
import { useCurrentStatus } from "../../accounts/currentStatus";
import { useCurrentAccount } from "../../accounts/useUserStore";
import { useGetUnitKelvPrice } from "../../price/kelvPriceQueries";
import { isZeroNetHistoryTx } from "../history/historyRow";
import { useMainChainHistory } from "../history/useMainChainHistory";
import { kelvFiat, unitPriceText } from "../kelvFiat";
import { useTradeWay } from "../useTradeWay";
import { renderTransaction, timestampOf, txIdOf } from "./AccountOverview";
import { KELV_GRADIENT } from "./BalanceCard";
import { HistoryTitle } from "./WalletHeader";

/** The coin of the main chain: its balance, and its history without the tokens'. */
export function KelvDetail() {
  const shortAddress = useCurrentAccount()?.shortAddress;
  const { bottom } = useSafeAreaInsets();
  const { data: status, refetch } = useCurrentStatus();
  const { rows, pages, refreshFirstPage } = useMainChainHistory();
  const shown = useMemo(() => rows.filter((row) => !row.nvt && !isZeroNetHistoryTx(row)), [rows]);

  const refresh = async () => {
    refreshFirstPage();
    if (!onlineManager.isOnline()) throw new Error("offline");
    if ((await refetch()).isError) throw new Error("refresh failed");
  };
  return (
    <HistoryList
      key={shortAddress}
      rows={shown}
      keyOf={txIdOf}
      timeOf={timestampOf}
      renderRow={renderTransaction}
      pages={pages}
      onRefresh={refresh}
      isSyncing={status?.isFullySynced === false}
      contentStyle={{ paddingBottom: bottom + SCREEN_PADDING }}
      header={
        <View style={styles.header}>
          <View style={styles.inset}>
            <KelvBalanceCard totalBalance={status?.totalBalance} />
            <Actions />
          </View>
          <HistoryTitle />
        </View>
      }
    />
  );
}

function KelvBalanceCard({ totalBalance }: { totalBalance: string | undefined }) {
  const { t } = useTranslation("wallet");
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const price = useGetUnitKelvPrice(useIsFocused());
  const unitPrice = unitPriceText(price);
  const fiat = kelvFiat(price, totalBalance);
  return (
    <CoinCard label="KELV" logo="norvane" colors={KELV_GRADIENT}>
      {unitPrice && <Text style={coinCardStyle.text}>{unitPrice}</Text>}
      <CoinCardAmount isAmount={!!totalBalance}>
        {totalBalance
          ? maskValue(formatKelv(totalBalance), isHidden)
          : t("accountOverview.syncingAccount")}
      </CoinCardAmount>
      {fiat && <Text style={coinCardStyle.text}>≈ ${maskValue(fiat, isHidden)}</Text>}
    </CoinCard>
  );
}

const iconNamed = (name: LineIconName) => () => <PrimaryIcon name={name} />;
const PrimaryIcon = ({ name }: { name: LineIconName }) => (
  <LineIcon name={name} size={20} color={useColorMode().colorScheme.lightBlue} />
);
const [SendIcon, ReceiveIcon, TradeIcon] = [
  iconNamed("send"),
  iconNamed("receive"),
  iconNamed("swap"),
];

function Actions() {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const openTrade = useTradeWay();
  const look: ComponentProps<typeof IconButton> = {
    style: [styles.button, { backgroundColor: colorScheme.buttonSecondaryBg }],
    textStyle: { color: colorScheme.lightBlue },
  };
  return (
    <View style={styles.actions}>
      <IconButton {...look} IconLeft={SendIcon} onPress={() => navigation.navigate("send", {})}>
        {t("send")}
      </IconButton>
      <IconButton
        {...look}
        IconLeft={ReceiveIcon}
        onPress={() => navigation.navigate("receive", { asset: "KELV" })}
      >
        {t("receive")}
      </IconButton>
      {openTrade && (
        <IconButton
          {...look}
          IconLeft={TradeIcon}
          onPress={() => openTrade({ initialAssetId: "KELV" })}
        >
          {t("trade:entry")}
        </IconButton>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { gap: 12, paddingTop: 8 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
  actions: { flexDirection: "row", gap: 8 },
  button: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
});
