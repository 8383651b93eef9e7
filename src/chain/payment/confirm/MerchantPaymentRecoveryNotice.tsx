import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { PaymentStatusNotice } from "./PaymentStatusNotice";

type Props = {
  /** An earlier payment for this order. `stage` is "sending" until the node has accepted it. */
  recovery: { stage: "sending" | "submitted"; request: { orderId: string } };
  onViewOrder?: () => void;
};

/** Warns the user that a shop's order may have been paid already. */
export function MerchantPaymentRecoveryNotice({ recovery, onViewOrder }: Props) {
  const { t } = useTranslation("miningBuy");
  const text = t(recovery.stage === "submitted" ? "recovery.submitted" : "recovery.pending");
  return (
    <PaymentStatusNotice texts={[text]} ids={[recovery.request.orderId]}>
      {onViewOrder && <Button onPress={onViewOrder}>{t("recovery.viewOrder")}</Button>}
    </PaymentStatusNotice>
  );
}
