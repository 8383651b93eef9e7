import { utf8ToBytes } from "@noble/hashes/utils.js";
import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { formatKelv, toCoins, type SubUnits } from "@/base/amounts/kelv";
import { MAXIMUM_FRACTION_DIGITS } from "@/base/config/constants";
import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";
import { base64ToHexString } from "@/base/memo/memo";
import type { PaymentRequestMemo } from "@/contacts/scanning/paymentCallback";
import type { PaymentTerms } from "./plugin";
import type { PaymentOrder } from "./orderPlugin";

/** A payment in KELV that the user hasn't confirmed yet. */
export type TransactionSummaryParams = {
  /** In KELV, as the user typed it or as it was requested. */
  amount: string;
  gasFee: SubUnits;
  /** The recipient as shown. */
  receiveAddress: { address: string; nickname?: string };
  /** The recipient and the amount as sent. */
  sendValue: { address: string; amount: SubUnits };
  /** The bytes in base64. */
  txMemo?: string;
  /** From a scanned payment request: the URL that receives status updates, and what was requested. */
  callbackMemoUrl?: string;
  txMemoData?: PaymentRequestMemo;
  /** With its unit. */
  estimateTime?: string;
  order?: PaymentOrder;
};

const textOf = (memo: string) => new TextDecoder().decode(base64ToBytes(memo));

export const termsOf = ({ sendValue, gasFee, txMemo }: TransactionSummaryParams): PaymentTerms => ({
  amount: sendValue.amount,
  recipient: sendValue.address,
  memo: txMemo && textOf(txMemo),
  fee: { subUnits: gasFee, isInToken: false },
});

/**
 * Applies these terms to the payment. Unchanged terms are still shown as before, for example with the recipient's
 * nickname.
 */
export function withTerms(
  payment: TransactionSummaryParams,
  { amount, recipient, memo, fee }: PaymentTerms,
): SummaryInKelv {
  const opened = termsOf(payment);
  const { receiveAddress } = payment;
  return {
    ...payment,
    amount: amount === opened.amount ? payment.amount : toCoins(amount),
    gasFee: fee === "unknown" ? undefined : (fee.subUnits as SubUnits),
    receiveAddress: recipient === opened.recipient ? receiveAddress : { address: recipient },
    sendValue: { address: recipient, amount: amount as SubUnits },
    txMemo: memo === opened.memo ? payment.txMemo : memo && bytesToBase64(utf8ToBytes(memo)),
  };
}

/** What the node needs to make the payment. */
export const kelvRequest = ({ sendValue, gasFee = "" as SubUnits, txMemo }: SummaryInKelv) => ({
  recipient: sendValue.address,
  amount: sendValue.amount,
  fee: gasFee,
  memo: txMemo && base64ToHexString(txMemo),
});

/** `gasFee` is missing while it is unknown. */
export type SummaryInKelv = Omit<TransactionSummaryParams, "gasFee"> & { gasFee?: SubUnits };

/** The amounts as strings. The total isn't rounded to fewer fraction digits than the amount, so that they add up. */
export function amountTexts({ amount, gasFee, sendValue }: SummaryInKelv) {
  const shown = formatNumber(amount);
  const digits = shown.split(".")[1]?.length ?? 0;
  const total = bn(gasFee ?? 0).plus(sendValue.amount);
  return {
    amount: shown,
    fee: gasFee === undefined ? "—" : `${formatKelv(gasFee)} KELV`,
    total: `${formatKelv(total, Math.max(MAXIMUM_FRACTION_DIGITS, digits))} KELV`,
  };
}
