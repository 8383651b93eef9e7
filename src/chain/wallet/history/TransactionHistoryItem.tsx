import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { HistoryItem } from "@/ui/history/HistoryItem";
import { historyItemProps, type MainChainHistoryRow } from "./historyRow";
import type { TransactionDetailParams } from "./transactionDetail";

/** A row of a main chain history. Pressing it opens the transaction. */
export function TransactionHistoryItem({ transaction }: { transaction: MainChainHistoryRow }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { titleKey, ...itemProps } = historyItemProps(transaction);
  const { txId, nvt, userSentAmount, userReceivedAmount, blockHeight } = transaction;
  const open = () => {
    const params: TransactionDetailParams = {
      txsId: txId,
      amountDisplay: itemProps.amount,
      sentAmount: userSentAmount,
      receivedAmount: userReceivedAmount,
      blockHeight,
      nvt: nvt ?? null,
    };
    navigation.navigate("transactionDetail", params);
  };
  return <HistoryItem {...itemProps} title={t(titleKey)} txId={txId} onPress={open} />;
}
