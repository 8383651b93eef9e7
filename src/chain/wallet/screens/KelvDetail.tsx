import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useMemo } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { formatKelv } from "@/base/amounts/kelv";
import { useTranslation } from "@/i18n/useTranslation";
import { CoinActions, type CoinAction } from "@/ui/home/CoinActions";
import { CoinCard, CoinCardAmount, coinCardStyle, KELV_GRADIENT } from "@/ui/home/CoinCard";
import { CoinPageHeader } from "@/ui/home/CoinPageHeader";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useCurrentStatus } from "../../accounts/currentStatus";
import { useGetUnitKelvPrice } from "../../price/kelvPriceQueries";
import { isZeroNetHistoryTx } from "../history/historyRow";
import { HistoryTitle } from "../history/HistoryTitle";
import { MainChainHistoryList } from "../history/MainChainHistoryList";
import { refetchBalance } from "../history/refetchBalance";
import { useMainChainHistory } from "../history/useMainChainHistory";
import { kelvFiat, unitPriceText } from "../kelvFiat";
import { useOpenTrade } from "../useOpenTrade";

/** KELV's own screen, with its balance and a history without token transactions. */
export function KelvDetail() {
  const shortAddress = useCurrentAccount()?.shortAddress;
  const { bottom } = useSafeAreaInsets();
  const { data: status, refetch } = useCurrentStatus();
  const { rows, pages, refreshFirstPage } = useMainChainHistory();
  const shown = useMemo(() => rows.filter((row) => !row.nvt && !isZeroNetHistoryTx(row)), [rows]);

  const refresh = () => {
    void refreshFirstPage();
    return refetchBalance(refetch);
  };
  return (
    <MainChainHistoryList
      key={shortAddress}
      rows={shown}
      pages={pages}
      onRefresh={refresh}
      isSyncing={status?.isFullySynced === false}
      contentStyle={{ paddingBottom: bottom + SCREEN_PADDING }}
      header={
        <CoinPageHeader card={<KelvBalanceCard totalBalance={status?.totalBalance} />}>
          <Actions />
          <HistoryTitle />
        </CoinPageHeader>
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

function Actions() {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const openTrade = useOpenTrade();
  const actions: CoinAction[] = [
    { label: t("send"), icon: "send", onPress: () => navigation.navigate("send", {}) },
    {
      label: t("receive"),
      icon: "receive",
      onPress: () => navigation.navigate("receive", { asset: "KELV" }),
    },
  ];
  if (openTrade) {
    const onPress = () => openTrade({ initialAssetId: "KELV" });
    actions.push({ label: t("trade:entry"), icon: "swap", onPress });
  }
  return <CoinActions actions={actions} />;
}
