import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";
import { StyleSheet, View } from "react-native";
import { formatOverviewBalance } from "@/base/amounts/kelv";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { AccountOriginBadge } from "@/otherassets/home/AccountOriginBadge";
import { Placeholder } from "@/otherassets/history/Placeholder";
import { HistoryList } from "@/ui/history/HistoryList";
import { AssetRow } from "@/ui/home/AssetRow";
import { SectionTitle } from "@/ui/home/SectionTitle";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { VEXA_ACCOUNT_TYPE, type VexaAccount } from "@/user/layer2/useVexaStore";
import type { VexaTransaction } from "../chain/explorer";
import { useVexaToken } from "../useVexaToken";
import {
  getVexaAssetSymbol,
  VEXA_ASSETS,
  VEXA_TOKEN_ASSET_IDS,
  type VexaAssetId,
} from "../vexaAssets";
import {
  refetchAll,
  useLoadedRows,
  useVexaTokenBalancesQuery,
  useVexaTransactionHistoryQuery,
} from "../vexaQueries";
import { VexaCard } from "./VexaCard";
import { VexaHomeActionRow } from "./VexaHomeActionRow";
import { VexaImportedWarning } from "./VexaImportedWarning";
import { VexaTransactionHistoryItem } from "./VexaTransactionHistoryItem";

type Props = {
  /** The main account's name. */
  accountName: string;
  vexaAccount: VexaAccount;
  isBalanceKnown: boolean;
  /** Refetches the account itself. Rejects if that fails. */
  onRefresh: () => Promise<unknown>;
};

/** The home screen of the layer-2 wallet, with its balances and history. */
export function VexaAccountOverview({
  accountName,
  vexaAccount,
  isBalanceKnown,
  onRefresh,
}: Props) {
  const { t } = useTranslation("vexa");
  const isInUse = useIsInUse();
  const { address, balance, type } = vexaAccount;
  const tokens = useVexaTokenBalancesQuery(address, isInUse);
  const history = useVexaTransactionHistoryQuery(address, isInUse);
  const { rows, pages } = useLoadedRows(history);
  const hasTokens = useServerConfigStore((state) => state.serverConfig?.isDashboardVisible);
  const renderRow = useCallback(
    (transaction: VexaTransaction) => (
      <VexaTransactionHistoryItem transaction={transaction} currentAddress={address} />
    ),
    [address],
  );
  return (
    <HistoryList
      rows={rows}
      keyOf={hashOf}
      timeOf={timeOf}
      renderRow={renderRow}
      // Without an address, there's no history to wait for.
      pages={address ? pages : { ...pages, hasAnswer: true }}
      hasPageButton
      emptyNotice={<Placeholder>{t("transactions.empty")}</Placeholder>}
      onRefresh={() => Promise.all([refetchAll(tokens, history), onRefresh()])}
      contentStyle={styles.content}
      header={
        <View style={styles.header}>
          <View style={styles.inset}>
            {type === VEXA_ACCOUNT_TYPE.imported && <VexaImportedWarning key={address} />}
            <VexaCard
              label={t("title")}
              symbol="VEXA"
              balance={isBalanceKnown ? formatOverviewBalance(balance) : "—"}
              unit={isBalanceKnown ? "VEXA" : undefined}
              address={address}
              addressLabel={t("common:address")}
            >
              <AccountOriginBadge accountName={accountName} accountType={type} />
            </VexaCard>
            <VexaHomeActionRow hasAddress={!!address} />
          </View>
          {hasTokens && (
            <View>
              <SectionTitle>{t("dashboard.heading")}</SectionTitle>
              {VEXA_TOKEN_ASSET_IDS.map((id) => (
                <TokenRow key={id} id={id} tokens={tokens} address={address} />
              ))}
            </View>
          )}
          <SectionTitle>{t("transactions.heading")}</SectionTitle>
        </View>
      }
    />
  );
}

type TokenProps = {
  id: VexaAssetId;
  tokens: ReturnType<typeof useVexaTokenBalancesQuery>;
  address: string;
};

function TokenRow({ id, tokens, address }: TokenProps) {
  const navigation = useNavigation();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const symbol = getVexaAssetSymbol(id, useCurrentAccountNetworkMode());
  const { loadingText, balanceText } = useVexaToken(tokens, symbol, address);
  return (
    <AssetRow
      icon={<TokenIcon symbol={symbol} size={36} />}
      symbol={symbol}
      secondaryLeft={VEXA_ASSETS[id].name}
      amount={loadingText ?? maskValue(balanceText, isHidden)}
      onPress={() => navigation.navigate("vexaTokenDetail", { symbol })}
    />
  );
}

const hashOf = ({ hash }: VexaTransaction) => hash;
const timeOf = ({ timestamp }: VexaTransaction) => timestamp;

const styles = StyleSheet.create({
  header: { gap: 12, paddingTop: 8 },
  inset: { gap: 12, paddingHorizontal: SCREEN_PADDING },
  content: { paddingBottom: BOTTOM_TAB_CLEARANCE },
});
