/*
 * Shows the expected time, the fee and the total of a payment, calculated from the texts in the
 * form's fields.
 */
import { bn } from "@/base/amounts/decimal";
import { formatKelv, toSubUnits } from "@/base/amounts/kelv";
import { useTranslation } from "@/i18n/useTranslation";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";

type Props = { amount: string; fee: string; estimateTime: string };

/**
 * Goes through sub-units because `formatKelv` takes those, while the form holds coins. The total
 * is added with `bn` first, so 0.57 and 0.02 give exactly 0.59.
 */
const text = (coins: string) => `${formatKelv(toSubUnits(coins))} KELV`;

/** The fee, the total, and the expected time of the payment in the form. */
export function SendFormAmountSummary({ amount, fee, estimateTime }: Props) {
  const { t } = useTranslation("wallet");
  return (
    <SummaryCard>
      <SummaryRow label={t("send.expectedTransferTime").trim()} value={estimateTime} />
      <SummaryRow label={t("send.gASFee")} value={text(fee)} />
      <SummaryRow
        emphasized
        label={t("send.totalAmountSend")}
        value={text(bn(fee).plus(bn(amount)).toFixed())}
      />
    </SummaryCard>
  );
}
