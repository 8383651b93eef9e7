// Parameters for the summary, where the user confirms a payment after reviewing it.
import { utf8ToBytes } from "@noble/hashes/utils.js";
import { bn } from "@/base/amounts/decimal";
import { toSubUnits, type Coins, type SubUnits } from "@/base/amounts/kelv";
import { bytesToBase64 } from "@/base/encoding/base64";
import type { PaymentOrder } from "@/chain/payment/confirm/orderPlugin";
import type { TransactionSummaryParams } from "@/chain/payment/confirm/paymentSummary";
import type { NvtSendSummaryParams } from "@/chain/tokens/confirm/tokenPaymentParams";

export type ReviewedPayment = {
  to: string;
  /** In coins or tokens. */
  amount: string;
  memo: string;
  order?: PaymentOrder;
};

/** The estimate in sub-units, or the account's usual fee if there is no valid estimate. */
export function reviewFee(avgGas: string | undefined, usual: Coins): SubUnits {
  const fee = bn(avgGas ?? NaN);
  return fee.isInteger() && fee.gt(0) ? (fee.toFixed() as SubUnits) : toSubUnits(usual);
}

export const kelvSummaryParams = (
  { to, amount, memo, order }: ReviewedPayment,
  gasFee: SubUnits,
): TransactionSummaryParams => ({
  amount,
  gasFee,
  receiveAddress: { address: to },
  sendValue: { address: to, amount: toSubUnits(amount) },
  txMemo: bytesToBase64(utf8ToBytes(memo)),
  order,
});

export const tokenSummaryParams = (
  { to, amount, memo, order }: ReviewedPayment,
  token: { identifier: string; symbol: string; unitScale: number },
  amountSubUnit: string,
): NvtSendSummaryParams => ({
  ...token,
  amountDisplay: amount,
  amountSubUnit,
  recipient: to,
  memo,
  chooseFee: true,
  order,
});
