import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { HistoryItem } from "@/ui/history/HistoryItem";
import { wordsOf, type MainChainHistoryRow } from "./historyRow";
import type { TransactionDetailParams } from "./transactionDetail";

/** A row of the main chain's history; a press opens the transaction. */
export function TransactionHistoryItem({ transaction }: { transaction: MainChainHistoryRow }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { titleKey, ...words } = wordsOf(transaction);
  const { txId, nvt, userSentAmount, userReceivedAmount, blockHeight } = transaction;
  const open = () => {
    const params: TransactionDetailParams = {
      txsId: txId,
      amountDisplay: words.amount,
      sentAmount: userSentAmount,
      receivedAmount: userReceivedAmount,
      blockHeight,
      nvt: nvt ?? null,
    };
    navigation.navigate("transactionDetail", params);
  };
  return <HistoryItem {...words} title={t(titleKey)} txId={txId} onPress={open} />;
}
