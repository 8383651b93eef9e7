import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useEffectEvent, useState } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { bn } from "@/base/amounts/decimal";
import { formatBalanceDisplay, groupDigits } from "@/base/amounts/formatNumber";
import { isConfiguredChain } from "@/base/config/chainIds";
import {
  type OtherAssetsAsset,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { useTranslation } from "@/i18n/useTranslation";
import { appState } from "@/platform/appState";
import { CoinActions, type CoinAction } from "@/ui/home/CoinActions";
import { CoinCard, CoinCardAmount, coinCardStyle } from "@/ui/home/CoinCard";
import { CoinPageHeader } from "@/ui/home/CoinPageHeader";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { AddedNetworkNotice } from "@/user/accounts/AddedNetworkNotice";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  useOtherAssetsAccount,
  useOtherAssetsBalance,
  useOtherAssetsStore,
} from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { AssetIcon } from "../assets/AssetIcon";
import { getOtherAssetsDisplayDecimals } from "../assets/assetsOfNetwork";
import { type PriceTable, validPrice } from "../assets/homeAssets";
import { tradePairFromOtherAsset } from "../assets/tradePair";
import { refreshBalances } from "../balances/refreshBalances";
import { useAreBalancesKnown } from "../balances/useAreBalancesKnown";
import { refreshHistoryOf } from "../history/loadHistory";
import { OtherAssetsHistory } from "../history/OtherAssetsHistory";
import { refetchAll } from "../history/refetchAll";
import { useHistoryFeed } from "../history/useHistoryFeed";
import { useTronCatchUp } from "../history/useTronCatchUp";
import { OTHER_ASSETS_GRADIENT } from "../home/gradient";
import { useOpenOtherAssetsTrade } from "../home/useOpenOtherAssetsTrade";
import { usePriceTable } from "../queries/usePriceTable";
import { QRCodeModal } from "../receive/QRCodeModal";
import { useOwnWallets } from "../store/useOwnWallets";
import type { OtherAssetsRoutes } from "./routes";

const REFRESH_INTERVAL_MS = 30_000;

/** The page of one asset: its balance and its transactions. */
export function OtherAssetsTransactionHistoryScreen() {
  const { params } = useRoute<RouteProp<OtherAssetsRoutes, "otherAssetsTransactionHistory">>();
  const asset = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(({ id }) => id === params.asset);
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const hasWallets = useOwnWallets(accountName, networkMode) !== undefined;
  const isLoaded = useHasLoaded(useOtherAssetsStore);

  // The URL may name an unknown asset, and the current account may have no wallets on other chains.
  const isUnavailable = !asset || (isLoaded && !hasWallets);
  const goHome = useGoHome();
  const leave = useEffectEvent(() => goHome("otherAssets"));
  useEffect(() => {
    if (isUnavailable) leave();
  }, [isUnavailable]);

  if (!asset || !hasWallets) return null;
  return (
    <AssetHistory
      key={`${networkMode}|${accountName}|${asset.id}`}
      accountName={accountName}
      asset={asset}
    />
  );
}

type Props = { accountName: string; asset: OtherAssetsAsset };

function AssetHistory({ accountName, asset }: Props) {
  const isFocused = useIsFocused();
  const networkMode = useCurrentAccountNetworkMode();
  const { bottom } = useSafeAreaInsets();
  const prices = usePriceTable(isFocused);
  const feed = useHistoryFeed({ accountName, networkMode, assetId: asset.id, prices });
  const awaitTronRows = useTronCatchUp(accountName, networkMode, isFocused);

  const refreshBalance = async (): Promise<boolean> => {
    const owner = { accountName, networkMode };
    const { isComplete, hasTronChange } = await refreshBalances(owner, [asset.id]);
    if (hasTronChange) {
      awaitTronRows();
      void refreshHistoryOf(owner, "tron");
    }
    return isComplete;
  };
  const poll = useEffectEvent(() => {
    if (appState.current() === "background") return;
    void refreshBalance();
    void feed.refresh();
  });
  const isKnown = useAreBalancesKnown({ accountName, networkMode }, asset.id);
  const readFirst = useEffectEvent(() => void refreshBalance());
  useEffect(() => {
    if (isFocused && !isKnown) readFirst();
  }, [isFocused, isKnown]);
  useEffect(() => {
    if (!isFocused) return undefined;
    const timer = setInterval(() => poll(), REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isFocused]);

  return (
    <OtherAssetsHistory
      feed={feed}
      onRefresh={() => refetchAll(refreshBalance, feed.refresh)}
      contentStyle={{ paddingBottom: bottom + SCREEN_PADDING }}
      header={
        <CoinPageHeader
          card={
            <>
              <HoldingCard accountName={accountName} asset={asset} prices={prices} />
              {isConfiguredChain(asset.network) && (
                <AddedNetworkNotice text="own:addedNetwork.chains" />
              )}
            </>
          }
        >
          <Actions asset={asset} />
        </CoinPageHeader>
      }
    />
  );
}

/** Fraction digits. Lists show fewer. */
const DIGITS = 6;

function HoldingCard({ accountName, asset, prices }: Props & { prices: PriceTable }) {
  const { id, symbol, network } = asset;
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const networkMode = useCurrentAccountNetworkMode();
  const isKnown = useAreBalancesKnown({ accountName, networkMode }, id);
  const amount = useOtherAssetsBalance(accountName, id, network, true);
  const rate = validPrice(prices[id]);
  const digits = getOtherAssetsDisplayDecimals(network, DIGITS);
  return (
    <CoinCard
      label={symbol}
      logo={<AssetIcon asset={id} network={network} size={40} />}
      colors={OTHER_ASSETS_GRADIENT}
    >
      {rate !== undefined && <Text style={coinCardStyle.text}>{`($${bn(rate).toFixed(4)})`}</Text>}
      <CoinCardAmount isAmount>
        {isKnown ? maskValue(formatBalanceDisplay(amount, digits), isHidden) : "—"}
      </CoinCardAmount>
      {isKnown && rate !== undefined && (
        <Text style={coinCardStyle.text}>
          {maskValue(`$${groupDigits(bn(amount).times(rate).toFixed(2))}`, isHidden)}
        </Text>
      )}
    </CoinCard>
  );
}

function Actions({ asset }: { asset: OtherAssetsAsset }) {
  const { t } = useTranslation("common");
  const { id, symbol, network } = asset;
  const navigation = useNavigation();
  const name = useCurrentAccount()?.name;
  const networkMode = useCurrentAccountNetworkMode();
  const wallets = useOtherAssetsAccount(name);
  const [isReceiving, setIsReceiving] = useState(false);
  const openTrade = useOpenOtherAssetsTrade();
  const actions: CoinAction[] = [
    {
      label: t("send"),
      icon: "send",
      onPress: () =>
        navigation.navigate("otherAssetsSend", {
          defaultAssetSymbol: symbol,
          defaultNetwork: network,
        }),
    },
    { label: t("receive"), icon: "receive", onPress: () => setIsReceiving(true) },
  ];
  if (openTrade) {
    const onPress = () => openTrade({ initialPair: tradePairFromOtherAsset(id, network) });
    actions.push({ label: t("trade:entry"), icon: "swap", onPress });
  }
  return (
    <>
      <CoinActions actions={actions} />
      <QRCodeModal
        network={isReceiving ? network : undefined}
        address={getOtherAssetsNetworkAddress(wallets, network, networkMode) ?? ""}
        onClose={() => setIsReceiving(false)}
      />
    </>
  );
}
