import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { toCoins } from "@/base/amounts/kelv";
import type { PaymentTerms } from "../../payment/confirm/plugin";
import type { PaymentOrder } from "../../payment/confirm/orderPlugin";
import { tokenAmount } from "../tokenAmount";

/** A payment in tokens that waits for the user's word. Amounts are decimal texts. */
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
  /** As text. */
  memo?: string;
  /** The fee is paid in the token; it counts only where the user has chosen before. */
  gasless?: boolean;
  /** The user chooses here in what the fee is paid, and his balances are looked at before he pays. */
  chooseFee?: boolean;
  /** Where the user goes afterwards; without it the wallet's home. */
  returnTo?: "card";
  order?: PaymentOrder;
};

export const termsOf = (payment: NvtSendSummaryParams, fee: PaymentTerms["fee"]): PaymentTerms => ({
  amount: payment.amountSubUnit,
  recipient: payment.recipient,
  memo: payment.memo,
  fee,
});

/** The same payment on the terms of its order. What these leave as it was stays as it was typed. */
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

/** Fee and total as texts. Where the two are paid in different coins, the total has a second line. */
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
