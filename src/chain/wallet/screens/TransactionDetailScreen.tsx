/*
 * Combines what the route already knows about a transaction with its record on the chain and,
 * while it's waiting, its mempool entry. `factsOf` merges these into one set of facts; the parties
 * in its record are then looked up as addresses, and the same facts fill the cells about the fee
 * and block. The page can therefore show the amount from the route before any query has answered.
 * A fee paid in tokens comes from a store in this wallet, not from the chain.
 */
import { useRoute, type RouteProp } from "@react-navigation/native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { formatKelv } from "@/base/amounts/kelv";
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { DetailCell, DetailCells } from "@/ui/history/detail/DetailCells";
import { TransactionDetailPage } from "@/ui/history/detail/TransactionDetailPage";
import { LineIcon } from "@/ui/icons/LineIcon";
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

/** The details of one transaction on the main chain. */
export function TransactionDetailScreen() {
  const { params } = useRoute<RouteProp<WalletRoutes, "transactionDetail">>();
  const { txsId, amountDisplay, blockHeight = 0, nvt } = params;
  const { t } = useTranslation("wallet");
  const explorer = useExplorer();

  // Only a negative height means pending. A missing one becomes 0 and is treated as not pending.
  const isPending = blockHeight < 0;
  const { data: onChain } = useChainTransactionHistoryDetail({ txid: txsId }, true, isPending);
  // The route's height doesn't change while the screen is open, so the chain's answer has to end
  // the wait. Opened with -1, the transaction is waiting until the record reports a height above
  // 0; no record yet counts as 0.
  const isWaiting = isPending && !((onChain?.blockHeight ?? 0) > 0);
  const { data: waiting } = useChainMempool(txsId, isWaiting);
  const facts = factsOf(params, onChain, waiting);
  const { record } = facts;
  const parties = record && partiesOf(record);
  // One lookup covers both sides, with the payers first. With two input fingerprints, entries 0
  // and 1 are the payers and the rest are recipients, so the slices below depend on this order.
  // Until there is a record, `payers` is 0.
  const { addresses } = useGetAllAddresses(parties);
  const payers = parties?.inputFingerprints.length ?? 0;
  return (
    <TransactionDetailPage
      amount={{
        status: facts.status,
        amountDisplay,
        symbol: nvt?.symbol || "KELV",
        timestamp: record?.timestamp,
      }}
      from={addresses.slice(0, payers)}
      to={addresses.slice(payers)}
      explorer={{ url: explorer(txsId), caption: t("transactionDetails.viewOnKelvScan") }}
    >
      <TransactionBlockInfo txid={txsId} facts={facts} isTokenTransfer={nvt !== null} />
    </TransactionDetailPage>
  );
}

/**
 * Returns a function that builds the link to a transaction, following the account's network and
 * the user's customized networks. It adds the `0x` itself, so the ID must be passed without it.
 */
function useExplorer() {
  const networks = useUserStore((state) => state.customizedNetworks);
  const base = getExplorerURLByNerworkMode(useCurrentAccountNetworkMode(), networks);
  return (txid: string) => `${base}/tx/0x${txid}`;
}

/** The fee, if this wallet paid it in tokens. Legacy accounts can't. */
function useFeeInTokens(txid: string): string | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const account = useCurrentAccount();
  // A legacy account is recognized by its missing `detectorRootKey`. It gets a key without an
  // address instead of an early return, because the store's hook below has to run on every render.
  const address = account?.detectorRootKey === undefined ? "" : (account.shortAddress ?? "");
  const key = nvtGasFeeKey(networkMode, address, txid);
  // Selects a single record, so changes to other transactions' fees don't render this again.
  return formatNvtGasFee(useNvtGasFeeStore((state) => state.records[key]));
}

type BlockInfoProps = { txid: string; facts: TransactionFacts; isTokenTransfer: boolean };

function TransactionBlockInfo({ txid, facts, isTokenTransfer }: BlockInfoProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { record, blockHeight, isCoinbase } = facts;
  const feeInTokens = useFeeInTokens(txid);
  // A coinbase transaction pays no fee and shows 0. For others a fee of zero appears as a dash,
  // and anything else is formatted from sub-units.
  const fee = isCoinbase ? "0" : bn(record?.fee).isZero() ? "-" : formatKelv(record?.fee);
  const explainFee = () =>
    systemAlert.show({
      title: t("transactionDetails.gasFee"),
      message: t("transactionDetails.gasFeeGaslessHint"),
    });
  // A fee recorded in tokens replaces the KELV fee, except for a coinbase transaction. The help
  // button appears only for a token transfer without such a record, where the KELV figure may need
  // explaining. The transaction ID is shortened for display, but copying gives all of it.
  return (
    <DetailCells>
      <DetailCell
        label={t("transactionDetails.gasFee")}
        value={(!isCoinbase && feeInTokens) || `${fee} KELV`}
        labelAccessory={
          // The chain doesn't show whether a sponsor paid the fee of a token transfer.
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
      <DetailCell label={t("transactionDetails.type")} value={capitalize(record?.type)} />
      <DetailCell
        mono
        label={t("transactionDetails.TXID")}
        value={truncateWalletAddress(txid, 8, 8)}
        copyValue={txid}
      />
    </DetailCells>
  );
}

/**
 * Capitalizes each word and leaves its other letters alone, so "token transfer" becomes "Token
 * Transfer". The match includes the space before a word, which upper-casing doesn't change. A
 * missing type becomes a dash.
 */
const capitalize = (text = "-"): string =>
  text.replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
