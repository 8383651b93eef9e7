import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { toCoins } from "@/base/amounts/kelv";
import type { PaymentTerms } from "../../payment/confirm/plugin";
import type { PaymentOrder } from "../../payment/confirm/orderPlugin";
import { tokenAmount } from "../tokenAmount";

/** A payment in tokens that the user hasn't confirmed yet. Amounts are decimal strings. */
export type NvtSendSummaryParams = {
  identifier: string;
  symbol: string;
  /** Sub-units in one token. */
  unitScale: number;
  /** In tokens, as shown. */
  amountDisplay: string;
  /** The same in sub-units, as sent. */
  amountSubUnit: string;
  recipient: string;
  recipientNickname?: string;
  /** Plain text. */
  memo?: string;
  /** The fee is paid in the token. Ignored if `chooseFee` is set. */
  gasless?: boolean;
  /** The summary lets the user choose how to pay the fee, and checks their balances before the payment. */
  chooseFee?: boolean;
  /** Where the user goes after the payment. By default, the wallet's home. */
  returnTo?: "card";
  order?: PaymentOrder;
};

export const termsOf = (payment: NvtSendSummaryParams, fee: PaymentTerms["fee"]): PaymentTerms => ({
  amount: payment.amountSubUnit,
  recipient: payment.recipient,
  memo: payment.memo,
  fee,
});

/**
 * The payment with these terms. An unchanged amount is still shown as typed, and an unchanged recipient keeps its
 * nickname.
 */
export const withTerms = (
  payment: NvtSendSummaryParams,
  { amount, recipient, memo }: PaymentTerms,
): NvtSendSummaryParams => ({
  ...payment,
  amountSubUnit: amount,
  amountDisplay:
    amount === payment.amountSubUnit
      ? payment.amountDisplay
      : tokenAmount(amount, payment.unitScale).toFixed(),
  recipient,
  recipientNickname: recipient === payment.recipient ? payment.recipientNickname : undefined,
  memo,
});

/** The amount, the fee, and the total as shown. If the fee is in KELV, the total has a second line for it. */
export function tokenPaymentTexts(
  { symbol, unitScale, amountDisplay }: NvtSendSummaryParams,
  paid: PaymentTerms["fee"],
) {
  const amount = formatNumber(amountDisplay);
  if (paid === "unknown") return { amount, fee: "—", total: `${amount} ${symbol}` };
  if (!paid.isInToken) {
    const fee = `${toCoins(paid.subUnits)} KELV`;
    return { amount, fee, total: `${amount} ${symbol}`, totalInKelv: `+ ${fee}` };
  }
  const fee = tokenAmount(paid.subUnits, unitScale);
  return {
    amount,
    fee: `${fee.toFixed()} ${symbol}`,
    total: `${formatNumber(bn(amountDisplay).plus(fee))} ${symbol}`,
  };
}
