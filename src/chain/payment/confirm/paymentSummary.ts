import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { formatKelv, type SubUnits } from "@/base/amounts/kelv";
import { MAXIMUM_FRACTION_DIGITS } from "@/base/config/constants";
import type { PaymentRequestMemo } from "@/contacts/scanning/paymentCallback";

/** A payment in KELV that waits for the user's word. */
export type TransactionSummaryParams = {
  /** In KELV, as the user has typed it. */
  amount: string;
  gasFee: SubUnits;
  /** As shown. */
  receiveAddress: { address: string; nickname?: string };
  /** As sent. */
  sendValue: { address: string; amount: SubUnits };
  /** The bytes in base64. */
  txMemo?: string;
  /** Of a scanned payment request: whom to tell once it is paid, and what it asked for. */
  callbackMemoUrl?: string;
  txMemoData?: PaymentRequestMemo;
  /** With its unit. */
  estimateTime?: string;
};

/** The amounts as texts. The total has as many fraction digits as the amount, so that they add up. */
export function amountTexts({ amount, gasFee, sendValue }: TransactionSummaryParams) {
  const shown = formatNumber(amount);
  const digits = shown.split(".")[1]?.length ?? 0;
  const total = bn(gasFee).plus(sendValue.amount);
  return {
    amount: shown,
    fee: `${formatKelv(gasFee)} KELV`,
    total: `${formatKelv(total, Math.max(MAXIMUM_FRACTION_DIGITS, digits))} KELV`,
  };
}
