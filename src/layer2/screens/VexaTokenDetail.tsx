import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useCallback, useEffect } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { hasFailed } from "@/base/query/useApiState";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { useTranslation } from "@/i18n/useTranslation";
import { Placeholder } from "@/otherassets/history/Placeholder";
import { HistoryList } from "@/ui/history/HistoryList";
import { CoinActions } from "@/ui/home/CoinActions";
import { CoinPageHeader } from "@/ui/home/CoinPageHeader";
import { SectionTitle } from "@/ui/home/SectionTitle";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore } from "@/user/layer2/useVexaStore";
import type { VexaTokenTransfer } from "../chain/explorer";
import { useVexaToken } from "../useVexaToken";
import { getVexaAsset } from "../vexaAssets";
import {
  refetchAll,
  useLoadedRows,
  useVexaTokenBalancesQuery,
  useVexaTokenTransfersQuery,
} from "../vexaQueries";
import type { VexaRoutes } from "./routes";
import { VexaCard } from "./VexaCard";
import { VexaTokenTransferItem } from "./VexaTokenTransferItem";

/** One of the account's tokens on the layer-2 chain. */
export function VexaTokenDetail() {
  const { symbol } = useRoute<RouteProp<VexaRoutes, "vexaTokenDetail">>().params;
  const goHome = useGoHome();
  // The symbol may come from a link.
  const isToken = getVexaAsset(symbol)?.isNative === false;
  useEffect(() => {
    if (!isToken) goHome("vexa");
  });
  const isLoaded = useHasLoaded(useVexaStore);
  return isToken && isLoaded ? <Token symbol={symbol} /> : null;
}

function Token({ symbol }: { symbol: string }) {
  const { t } = useTranslation("vexa");
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { bottom } = useSafeAreaInsets();
  const address = useVexaAccount(useCurrentAccount()?.name)?.address ?? "";
  const balances = useVexaTokenBalancesQuery(address, isFocused);
  const { contract, loadingText, balanceText } = useVexaToken(balances, symbol, address);
  const transfers = useVexaTokenTransfersQuery(address, contract, isFocused);
  const { rows, pages } = useLoadedRows(transfers);
  const canRead = !!address && !!contract;
  // The token's contract may only be known once the balances have loaded. Until then, its transactions can't be
  // requested.
  const unasked = {
    hasAnswer: !address || balances.data !== undefined,
    hasFailed: hasFailed(balances),
  };
  const renderRow = useCallback(
    (transfer: VexaTokenTransfer) => (
      <VexaTokenTransferItem transfer={transfer} currentAddress={address} />
    ),
    [address],
  );
  const receive = { asset: "VEXA", vexaTokenSymbol: symbol };
  return (
    <HistoryList
      rows={rows}
      keyOf={keyOf}
      timeOf={timeOf}
      renderRow={renderRow}
      pages={canRead ? pages : { ...pages, ...unasked }}
      hasPageButton
      emptyNotice={<Placeholder>{t("tokenDetail.noTransactions")}</Placeholder>}
      onRefresh={() => refetchAll(balances, transfers)}
      contentStyle={{ paddingBottom: bottom + SCREEN_PADDING }}
      header={
        <CoinPageHeader
          card={
            <VexaCard
              label={symbol}
              symbol={symbol}
              balance={balanceText}
              loadingText={loadingText}
              address={contract}
              addressLabel={t("tokenDetail.contract")}
            />
          }
        >
          <CoinActions
            actions={[
              {
                label: t("common:send"),
                icon: "send",
                disabled: !address,
                onPress: () => navigation.navigate("vexaSend", { assetSymbol: symbol }),
              },
              {
                label: t("common:receive"),
                icon: "receive",
                disabled: !address,
                onPress: () => navigation.navigate("receive", receive),
              },
            ]}
          />
          <SectionTitle>{t("tokenDetail.recentTransactions")}</SectionTitle>
        </CoinPageHeader>
      }
    />
  );
}

const keyOf = ({ tx_hash, log_index }: VexaTokenTransfer) => `${tx_hash}-${log_index}`;
const timeOf = ({ timestamp }: VexaTokenTransfer) => timestamp;
