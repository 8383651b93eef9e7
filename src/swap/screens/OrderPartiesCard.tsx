import type { ReactNode } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { NO_AMOUNT, shortAddress } from "../relay/amounts";
import type { SwapOrder } from "../relay/order";

type PartiesProps = { order: SwapOrder; payer: string; children?: ReactNode };

export function OrderPartiesCard({ order, payer, children }: PartiesProps) {
  const { t } = useTranslation("otherAssets");
  const { swap_id: id, recipient_address: recipient } = order;
  return (
    <SummaryCard>
      <SummaryRow label={t("swap.swapIdLabel")} value={shortAddress(id)} copyValue={id} />
      <SummaryRow
        mono
        label={t("swap.payer")}
        value={shortAddress(payer) || NO_AMOUNT}
        copyValue={payer || undefined}
      />
      <SummaryRow
        mono
        label={t("swap.recipient")}
        value={shortAddress(recipient)}
        copyValue={recipient}
      />
      {children}
    </SummaryCard>
  );
}
