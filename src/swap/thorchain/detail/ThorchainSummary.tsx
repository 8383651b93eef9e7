import { useTranslation } from "@/i18n/useTranslation";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryDualHero } from "@/ui/summary/SummaryDualHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { formatDurationSeconds } from "../../relay/expiry";
import { isThorchainSell, type ThorchainOrder } from "../relay/thorchainOrder";
import { AMOUNT_PLACEHOLDER } from "../relay/thorchainOrderAmounts";
import { DetailRow, shortId } from "./DetailRow";
import type { ThorchainOrderView } from "./useThorchainOrderView";

export type PartProps = {
  view: ThorchainOrderView;
  order: ThorchainOrder;
  texts: NonNullable<ThorchainOrderView["texts"]>;
};

export const partiesOf = (order: ThorchainOrder) => {
  const [account, wallet] = [order.user_norvane_address ?? "", order.coin_address ?? ""];
  return isThorchainSell(order)
    ? { payer: account, recipient: wallet }
    : { payer: wallet, recipient: account };
};

export function NetworkGasRow({ view: { gas }, texts: { networkGas } }: PartProps) {
  const { t } = useTranslation("otherAssets");
  if (!networkGas && !gas.loading && !gas.failure) return null;
  return (
    <DetailRow
      label={t("swap.networkGas")}
      value={networkGas ?? AMOUNT_PLACEHOLDER}
      loading={gas.loading && !networkGas}
    />
  );
}

/** The order's terms, for the user to check before paying. */
export function ThorchainSummary(props: PartProps) {
  const { view, order, texts } = props;
  const { t } = useTranslation("otherAssets");
  const { token, secondsLeft } = view;
  const isSell = isThorchainSell(order);
  const { payer, recipient } = partiesOf(order);
  const tokenIcon = { iconSymbol: token.symbol, nvtIdentifier: token.identifier };
  const coinIcon = {
    iconSymbol: isSell ? texts.receiveSymbol : texts.paySymbol,
    chain: order.coin_chain,
    showChainBadge: true,
  };
  const total = texts.total?.replace(` ${texts.paySymbol}`, "");
  return (
    <>
      <SummaryDualHero
        top={{
          label: t(texts.isGasless ? "swap.nvtGas.totalPayment" : "trade:form.youPay"),
          amount: total ?? texts.payAmountText,
          unit: texts.paySymbol,
          ...(isSell ? tokenIcon : coinIcon),
        }}
        bottom={{
          label: t("trade:form.youReceive"),
          amount: texts.receiveAmountText,
          unit: texts.receiveSymbol,
          receive: true,
          ...(isSell ? coinIcon : tokenIcon),
        }}
      />
      <SummaryCard>
        {texts.fee && <SummaryRow label={t("trade:form.transactionFee")} value={texts.fee} />}
        {texts.isGasless && (
          <SummaryRow label={t("swap.nvtGas.swapAmount")} value={texts.payText} />
        )}
        <NetworkGasRow {...props} />
        <SummaryRow label={t("trade:detail.minimumReceive")} value={texts.minimumText} />
      </SummaryCard>
      <SummaryCard>
        <DetailRow label={t("swap.swapIdLabel")} value={shortId(order.id)} copy={order.id} />
        <DetailRow label={t("swap.payer")} value={shortId(payer)} copy={payer} />
        <DetailRow label={t("swap.recipient")} value={shortId(recipient)} copy={recipient} />
        <SummaryRow
          badge
          label={t("wallet:txSummary.expiresIn")}
          value={formatDurationSeconds(secondsLeft)}
        />
      </SummaryCard>
    </>
  );
}
