import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { HistoryItem } from "@/ui/history/HistoryItem";
import type { VexaTransaction } from "../chain/explorer";
import { coinMove, amountWithSign, typeTitle } from "../history/vexaRow";

type Props = {
  transaction: VexaTransaction;
  /** The address whose history this is. */
  currentAddress: string;
};

/**
 * A transaction from or to the account. The amount is in the chain's native coin, even if the transaction moved tokens.
 */
export function VexaTransactionHistoryItem({ transaction, currentAddress }: Props) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { hash: txHash, transaction_types: types } = transaction;
  const move = coinMove(transaction, currentAddress);
  const { isSent, isFailed } = move;
  const title = typeTitle(types) ?? t(isSent ? "common:sent" : "common:received");
  return (
    <HistoryItem
      status={isSent ? "SENT" : "RECEIVED"}
      title={isFailed ? t("otherAssets:transactionDetails.failed") : title}
      amount={amountWithSign(move)}
      isFailed={isFailed}
      unit="VEXA"
      txId={txHash}
      onPress={() => navigation.navigate("vexaTransactionDetail", { txHash, currentAddress })}
    />
  );
}
