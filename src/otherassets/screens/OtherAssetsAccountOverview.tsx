import { memo, type ReactNode, useEffect, useMemo } from "react";
import { StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { formatOverviewBalance } from "@/base/amounts/kelv";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import {
  type OtherAssetsAsset,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { CoinCard, CoinCardAmount, coinCardStyle } from "@/ui/home/CoinCard";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { AddedNetworkNotice } from "@/user/accounts/AddedNetworkNotice";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { dollarsIn, type PriceTable } from "../assets/homeAssets";
import { useIsTotalKnown } from "../balances/useAreBalancesKnown";
import { AccountOriginBadge } from "../home/AccountOriginBadge";
import { AssetCard, useFavouriteAssets } from "../home/AssetCard";
import { OTHER_ASSETS_GRADIENT } from "../home/gradient";
import { OtherAssetsHomeActionRow } from "../home/OtherAssetsHomeActionRow";
import { refreshHistoryOf } from "../history/loadHistory";
import { OtherAssetsHistory } from "../history/OtherAssetsHistory";
import { refetchAll } from "../history/refetchAll";
import { useHistoryFeed } from "../history/useHistoryFeed";
import { useTronCatchUp } from "../history/useTronCatchUp";
import { usePriceTable } from "../queries/usePriceTable";

type Props = {
  accountName: string;
  otherAssetsAccount: OtherAssetsAccount;
  /** Loads the balances. Resolves to false if one of them couldn't be loaded. */
  onRefresh: () => Promise<boolean>;
  /** Increases whenever a balance on Tron has changed. */
  historyRefreshToken?: number;
  /** For swaps that are in progress or have just ended. */
  banners?: ReactNode;
};

/** The home screen of an account's other assets. It must have a `key` of account and network. */
export function OtherAssetsAccountOverview({
  accountName,
  otherAssetsAccount,
  onRefresh,
  historyRefreshToken = 0,
  banners,
}: Props) {
  const isInUse = useIsInUse();
  const networkMode = useCurrentAccountNetworkMode();
  const prices = usePriceTable(isInUse);
  const assets = useFavouriteAssets(accountName);
  const isCardVisible = useServerConfigStore((state) => state.serverConfig?.isDashboardVisible);
  const feed = useHistoryFeed({ accountName, networkMode, prices });

  const awaitTronRows = useTronCatchUp(accountName, networkMode, isInUse);
  useEffect(() => {
    if (historyRefreshToken === 0) return;
    awaitTronRows();
    void refreshHistoryOf({ accountName, networkMode }, "tron");
  }, [historyRefreshToken, awaitTronRows, accountName, networkMode]);

  const refresh = () => {
    awaitTronRows();
    return refetchAll(onRefresh, feed.refresh);
  };
  return (
    <OtherAssetsHistory
      feed={feed}
      onRefresh={refresh}
      contentStyle={styles.content}
      header={
        <View style={styles.header}>
          <View style={styles.inset}>
            <TotalCard
              accountName={accountName}
              account={otherAssetsAccount}
              assets={assets}
              prices={prices}
            />
            <OtherAssetsHomeActionRow />
            <AddedNetworkNotice text="own:addedNetwork.chains" />
            {banners}
          </View>
          {isCardVisible === true && (
            <AssetCard
              accountName={accountName}
              account={otherAssetsAccount}
              assets={assets}
              prices={prices}
            />
          )}
        </View>
      }
    />
  );
}

type TotalProps = {
  accountName: string;
  account: OtherAssetsAccount;
  assets: readonly OtherAssetsAsset[];
  prices: PriceTable;
};

/** The total value of all assets, even of those that the home screen doesn't list. */
const TotalCard = memo(function TotalCard({ accountName, account, assets, prices }: TotalProps) {
  const { t } = useTranslation("otherAssets");
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const networkMode = useCurrentAccountNetworkMode();
  const isKnown = useIsTotalKnown({ accountName, networkMode });
  const total = useMemo(
    () =>
      SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.reduce(
        (sum, asset) => sum.plus(dollarsIn(account, asset, prices)),
        bn(0),
      ),
    [account, prices],
  );
  const chains = new Set(assets.map(({ network }) => network)).size;
  return (
    <CoinCard label={t("dashboard.totalValueLabel")} logo="coins" colors={OTHER_ASSETS_GRADIENT}>
      <CoinCardAmount isAmount>
        {isKnown ? `≈ $${maskValue(formatOverviewBalance(total), isHidden)}` : "—"}
      </CoinCardAmount>
      <Text style={[coinCardStyle.text, styles.summary]}>
        {t("dashboard.summary", { assets: assets.length, chains })}
      </Text>
      <AccountOriginBadge accountName={accountName} accountType={account.type} />
    </CoinCard>
  );
});

const styles = StyleSheet.create({
  content: { paddingBottom: BOTTOM_TAB_CLEARANCE },
  header: { gap: 12, paddingTop: 8 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
  summary: { fontSize: 12, opacity: 0.7 },
});
