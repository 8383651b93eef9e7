import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import type { PayOrderDetails } from "../buy/payOrder";
import type { PaymentCurrency } from "../buy/purchaseOptions";
import { useContinuePayment } from "./useContinuePayment";

type Props = { order: PayOrderDetails; currency: PaymentCurrency };

/** For an order that was made and not paid. It shows only while the order can be paid. */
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
