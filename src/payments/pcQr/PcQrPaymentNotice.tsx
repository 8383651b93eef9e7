import { useState } from "react";
import { PaymentStatusNotice } from "@/chain/payment/confirm/PaymentStatusNotice";
import { useNow } from "@/base/async/useNow";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { usePcQrPaymentStore } from "./journal";
import { notifyPcQrSubmission } from "./notification";
import { pcQrPaymentKey, type PcQrNotification, type PcQrPaymentRecord } from "./record";

const NOTICE_TEXT = {
  delivered: "wallet:paymentSend.notificationSent",
  rejected: "wallet:paymentSend.notificationRejected",
  pending: "wallet:paymentSend.notificationPending",
} satisfies Record<PcQrNotification["status"], TextKey>;

/** The status of a QR payment, and whether its merchant has been notified. */
export function PcQrPaymentNotice({ record }: { record: PcQrPaymentRecord }) {
  const { t } = useTranslation();
  const key = pcQrPaymentKey(record);
  const known = usePcQrPaymentStore((state) => state.records[key]) ?? record;
  const { stage, txid, notification, snapshot } = known;
  const texts = [
    t(
      stage === "submitted"
        ? "miningBuy:recovery.submitted"
        : "wallet:paymentSend.broadcastUnknown",
    ),
    ...(notification ? [t(NOTICE_TEXT[notification.status])] : []),
  ];
  return (
    <PaymentStatusNotice texts={texts} ids={[snapshot.orderId, ...(txid ? [txid] : [])]}>
      {notification?.status === "pending" && (
        <RetryButton paymentKey={key} retryAt={notification.retryAt} />
      )}
    </PaymentStatusNotice>
  );
}

/** Disabled during a pause that the merchant asked for, but not during the wallet's own pauses between attempts. */
function RetryButton({ paymentKey, retryAt = 0 }: { paymentKey: string; retryAt?: number }) {
  const { t } = useTranslation("wallet");
  const [isNotifying, setIsNotifying] = useState(false);
  const isPausing = useNow(retryAt) < retryAt;
  const notify = async () => {
    setIsNotifying(true);
    await notifyPcQrSubmission(paymentKey).catch(() => undefined);
    setIsNotifying(false);
  };
  return (
    <Button disabled={isPausing} loading={isNotifying} onPress={notify}>
      {t("paymentSend.retryNotification")}
    </Button>
  );
}
