import { useRoute, type RouteProp } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { outsideLinks } from "@/platform/outsideLinks";
import { IconButton } from "@/ui/buttons/IconButton";
import { AddressFieldsCopy } from "@/ui/history/detail/AddressFieldsCopy";
import { DetailCell, DetailCells } from "@/ui/history/detail/DetailCells";
import {
  TransactionDetailAmount,
  type TransactionOutcome,
} from "@/ui/history/detail/TransactionDetailAmount";
import { NetworkRetry } from "@/ui/history/NetworkRetry";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { VexaTransaction } from "../chain/explorer";
import {
  coinMove,
  coinsOfWei,
  inDeviceFormat,
  inTitleCase,
  signed,
  typeText,
} from "../history/vexaRow";
import { useVexaTransactionDetailQuery } from "../vexaQueries";
import type { VexaRoutes, VexaTransactionDetailParams } from "./routes";

/** One transaction of the layer-2 chain, as its explorer tells it. */
export function VexaTransactionDetailScreen() {
  const { params } = useRoute<RouteProp<VexaRoutes, "vexaTransactionDetail">>();
  const { data, isError, isFetching, refetch } = useVexaTransactionDetailQuery(params.txHash);
  if (data) return <Details transaction={data} {...params} />;
  return (
    <View style={styles.waiting}>
      {isError && !isFetching ? (
        <NetworkRetry onRetry={() => void refetch()} />
      ) : (
        <LoadingIndicator size="large" />
      )}
    </View>
  );
}

const outcomeOf = ({ status }: VexaTransaction): TransactionOutcome =>
  status === "ok" ? "success" : status === "error" ? "failed" : "unconfirmed";

const MOST_FEE_DIGITS = 9;

type Props = VexaTransactionDetailParams & { transaction: VexaTransaction };

function Details({ transaction, currentAddress, tokenAmount, tokenSymbol = "", ...row }: Props) {
  const { t } = useTranslation("wallet");
  const move = coinMove(transaction, currentAddress);
  const { isSent = move.isSent } = row;
  const { hash, from, to, fee, timestamp, block_number: block } = transaction;
  const type = typeText(transaction.transaction_types, isSent);
  return (
    <View style={styles.screen}>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        <TransactionDetailAmount
          status={isSent ? "SENT" : "RECEIVED"}
          title={type}
          amountDisplay={signed({ ...move, isSent, amount: tokenAmount ?? move.amount })}
          symbol={tokenSymbol}
          timestamp={timestamp}
          outcome={outcomeOf(transaction)}
        />
        <Divider />
        <DetailCells>
          <DetailCell
            label={t("transactionDetails.gasFee")}
            value={`${inDeviceFormat(coinsOfWei(fee?.value), MOST_FEE_DIGITS)} VEXA`}
          />
          <DetailCell
            label={t("transactionDetails.blockHeight")}
            value={block?.toLocaleString() ?? ""}
          />
          <DetailCell label={t("transactionDetails.type")} value={inTitleCase(type)} />
          <DetailCell
            mono
            label={t("transactionDetails.TXID")}
            value={truncateWalletAddress(hash, 8, 8)}
            copyValue={hash}
          />
        </DetailCells>
        <Divider />
        <AddressFieldsCopy type="from" addresses={[from.hash]} />
        <AddressFieldsCopy type="to" addresses={[to?.hash]} />
      </ScrollView>
      <ExplorerLink hash={hash} />
    </View>
  );
}

const LinkIcon = ({ color }: { color: string }) => (
  <LineIcon name="externalLink" size={18} color={color} />
);

function ExplorerLink({ hash }: { hash: string }) {
  const { t } = useTranslation("vexa");
  const bottomPadding = useBottomCtaPadding();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const { explorerUrl } = resolveVexaNetwork(networkMode, config);
  const open = () => {
    if (explorerUrl) void outsideLinks.open(`${explorerUrl}/tx/${hash}`).catch(() => undefined);
  };
  return (
    <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
      <IconButton color="ghost" IconRight={LinkIcon} onPress={open}>
        {t("viewOnExplorer")}
      </IconButton>
    </View>
  );
}

function Divider() {
  const { colorScheme } = useColorMode();
  return <View style={[styles.divider, { backgroundColor: colorScheme.borderSubtle }]} />;
}

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: "center", justifyContent: "center" },
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { gap: 20, padding: SCREEN_PADDING },
  divider: { height: 1 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 8 },
});
