import { format } from "date-fns/format";
import { handleLog } from "@/base/log/handleLog";

type PcQrEvent =
  | "journal_ready"
  | "review_open"
  | "validation_start"
  | "validation_response"
  | "validation_saved"
  | "validation_failed"
  | "tovi_guard_failed"
  | "broadcast_result"
  | "notification_attempt"
  | "notification_result";

/** Logs the steps of a QR order, to help find out why one wasn't paid. */
export const tracePcQrPayment = (event: PcQrEvent, fields: Record<string, unknown>): void =>
  void handleLog.info(format(new Date(), "dd-MM-yyyy"), {
    url: `pc-qr:${event}`,
    payload: fields,
  });
