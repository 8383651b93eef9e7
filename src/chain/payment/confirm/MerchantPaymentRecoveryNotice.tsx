import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { PaymentStatusNotice } from "./PaymentStatusNotice";

type Props = {
  /** A payment of this order was begun before: "sending" until the node has taken it. */
  recovery: { stage: "sending" | "submitted"; request: { orderId: string } };
  onViewOrder?: () => void;
};

/** Keeps the user from paying a shop's order twice. */
export function MerchantPaymentRecoveryNotice({ recovery, onViewOrder }: Props) {
  const { t } = useTranslation("miningBuy");
  const text = t(recovery.stage === "submitted" ? "recovery.submitted" : "recovery.pending");
  return (
    <PaymentStatusNotice texts={[text]} ids={[recovery.request.orderId]}>
      {onViewOrder && <Button onPress={onViewOrder}>{t("recovery.viewOrder")}</Button>}
    </PaymentStatusNotice>
  );
}
