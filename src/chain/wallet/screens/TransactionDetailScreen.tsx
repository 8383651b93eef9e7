import { useRoute, type RouteProp } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { formatKelv } from "@/base/amounts/kelv";
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { outsideLinks } from "@/platform/outsideLinks";
import { systemAlert } from "@/platform/systemAlert";
import { IconButton } from "@/ui/buttons/IconButton";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { AddressFieldsCopy } from "@/ui/history/detail/AddressFieldsCopy";
import { DetailCell, DetailCells } from "@/ui/history/detail/DetailCells";
import { TransactionDetailAmount } from "@/ui/history/detail/TransactionDetailAmount";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import {
  useCurrentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { useGetAllAddresses } from "../../accounts/nameQueries";
import { useChainMempool, useChainTransactionHistoryDetail } from "../../node/chainQueries";
import { formatNvtGasFee, nvtGasFeeKey, useNvtGasFeeStore } from "../../tokens/useNvtGasFeeStore";
import { factsOf, NO_BLOCK, partiesOf, type TransactionFacts } from "../history/transactionDetail";
import type { WalletRoutes } from "./routes";

const LinkIcon = ({ color }: { color: string }) => (
  <LineIcon name="externalLink" size={18} color={color} />
);

/** One transaction, as the chain tells it. */
export function TransactionDetailScreen() {
  const { params } = useRoute<RouteProp<WalletRoutes, "transactionDetail">>();
  const { txsId, amountDisplay, blockHeight = 0, nvt } = params;
  const { t } = useTranslation("wallet");
  const bottomPadding = useBottomCtaPadding();
  const explorer = useExplorer();

  const isPending = blockHeight < 0;
  const { data: onChain } = useChainTransactionHistoryDetail({ txid: txsId }, true, isPending);
  const isWaiting = isPending && !((onChain?.blockHeight ?? 0) > 0);
  const { data: waiting } = useChainMempool(txsId, isWaiting);
  const facts = factsOf(params, onChain, waiting);
  const { record } = facts;
  const parties = record && partiesOf(record);
  const { addresses } = useGetAllAddresses(parties);
  const payers = parties?.inputFingerprints.length ?? 0;
  return (
    <View style={styles.screen}>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        <TransactionDetailAmount
          status={facts.status}
          amountDisplay={amountDisplay}
          symbol={nvt?.symbol || "KELV"}
          timestamp={record?.timestamp}
        />
        <Divider />
        <TransactionBlockInfo txid={txsId} facts={facts} isTokenTransfer={nvt !== null} />
        <Divider />
        <AddressFieldsCopy type="from" addresses={addresses.slice(0, payers)} />
        <AddressFieldsCopy type="to" addresses={addresses.slice(payers)} />
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <IconButton
          color="ghost"
          IconRight={LinkIcon}
          onPress={() => void outsideLinks.open(explorer(txsId)).catch(() => undefined)}
        >
          {t("transactionDetails.viewOnKelvScan")}
        </IconButton>
      </View>
    </View>
  );
}

function useExplorer() {
  const networks = useUserStore((state) => state.customizedNetworks);
  const base = getExplorerURLByNerworkMode(useCurrentAccountNetworkMode(), networks);
  return (txid: string) => `${base}/tx/0x${txid}`;
}

/** A fee that this wallet paid in tokens; it keeps none for legacy accounts. */
function useFeeInTokens(txid: string): string | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const account = useCurrentAccount();
  const address = account?.detectorRootKey === undefined ? "" : (account.shortAddress ?? "");
  const key = nvtGasFeeKey(networkMode, address, txid);
  return formatNvtGasFee(useNvtGasFeeStore((state) => state.records[key]));
}

type BlockInfoProps = { txid: string; facts: TransactionFacts; isTokenTransfer: boolean };

function TransactionBlockInfo({ txid, facts, isTokenTransfer }: BlockInfoProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { record, blockHeight, isCoinbase } = facts;
  const feeInTokens = useFeeInTokens(txid);
  const fee = isCoinbase ? "0" : bn(record?.fee).isZero() ? "-" : formatKelv(record?.fee);
  const explainFee = () =>
    systemAlert.show({
      title: t("transactionDetails.gasFee"),
      message: t("transactionDetails.gasFeeGaslessHint"),
    });
  return (
    <DetailCells>
      <DetailCell
        label={t("transactionDetails.gasFee")}
        value={(!isCoinbase && feeInTokens) || `${fee} KELV`}
        labelAccessory={
          // Whether a sponsor paid for a transfer of tokens can't be told from the chain.
          isTokenTransfer &&
          !feeInTokens && (
            <IconTouch
              aria-label={t("transactionDetails.gasFee")}
              footprint={20}
              onPress={explainFee}
            >
              <LineIcon name="help" size={13} color={colorScheme.text} />
            </IconTouch>
          )
        }
      />
      <DetailCell
        label={t("transactionDetails.blockHeight")}
        value={blockHeight === NO_BLOCK ? "-" : blockHeight.toLocaleString()}
      />
      <DetailCell label={t("transactionDetails.type")} value={capitalized(record?.type)} />
      <DetailCell
        mono
        label={t("transactionDetails.TXID")}
        value={truncateWalletAddress(txid, 8, 8)}
        copyValue={txid}
      />
    </DetailCells>
  );
}

const capitalized = (words = "-"): string =>
  words.replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());

function Divider() {
  const { colorScheme } = useColorMode();
  return <View style={[styles.divider, { backgroundColor: colorScheme.borderSubtle }]} />;
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { gap: 20, padding: SCREEN_PADDING },
  divider: { height: 1 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 8 },
});
