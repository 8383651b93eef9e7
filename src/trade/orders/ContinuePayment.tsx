import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import type { PayOrderDetails } from "../buy/payOrder";
import type { PaymentCurrency } from "../buy/purchaseOptions";
import { useContinuePayment } from "./useContinuePayment";

type Props = { order: PayOrderDetails; currency: PaymentCurrency };

/** A button to pay for an order that was created but not paid. It's hidden while the order can't be paid. */
export function ContinuePayment(props: Props) {
  const { t } = useTranslation("trade");
  const { isPayable, isBusy, run } = useContinuePayment(props.order, props.currency);
  if (!isPayable) return null;
  return (
    <Button loading={isBusy} onPress={() => void run()}>
      {t("detail.continuePayment")}
    </Button>
  );
}
