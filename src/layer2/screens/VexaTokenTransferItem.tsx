import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { HistoryItem } from "@/ui/history/HistoryItem";
import type { VexaTokenTransfer } from "../chain/explorer";
import { amountWithSign, tokenMove } from "../history/vexaRow";

type Props = {
  transfer: VexaTokenTransfer;
  /** The address whose history this is. */
  currentAddress: string;
};

export function VexaTokenTransferItem({ transfer, currentAddress }: Props) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const { tx_hash: txHash, token, from, to } = transfer;
  const tokenSymbol = token?.symbol ?? "";
  const move = tokenMove(transfer, currentAddress);
  const { isSent, amount: tokenAmount } = move;
  const parties = { sender: from.hash, recipient: to?.hash };
  const seen = { txHash, currentAddress, tokenAmount, tokenSymbol, isSent, ...parties };
  return (
    <HistoryItem
      status={isSent ? "SENT" : "RECEIVED"}
      title={t(isSent ? "sent" : "received")}
      amount={amountWithSign(move)}
      unit={tokenSymbol}
      txId={txHash}
      onPress={() => navigation.navigate("vexaTransactionDetail", seen)}
    />
  );
}
