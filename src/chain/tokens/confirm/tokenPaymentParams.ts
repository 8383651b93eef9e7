import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import type { Coins } from "@/base/amounts/kelv";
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
};

/** What the network fee comes to. */
export type TokenFee = {
  /** Else it is paid in KELV. */
  isInToken: boolean;
  /** In sub-units of the token. */
  fixedFee: string;
  /** In KELV. */
  defaultGasFee: Coins;
};

/** Fee and total as texts. Where the two are paid in different coins, the total has a second line. */
export function tokenPaymentTexts(
  { symbol, unitScale, amountDisplay }: NvtSendSummaryParams,
  { isInToken, fixedFee, defaultGasFee }: TokenFee,
) {
  const amount = formatNumber(amountDisplay);
  if (!isInToken) {
    const fee = `${defaultGasFee} KELV`;
    return { amount, fee, total: `${amount} ${symbol}`, totalInKelv: `+ ${fee}` };
  }
  const fee = tokenAmount(fixedFee, unitScale);
  return {
    amount,
    fee: `${fee.toFixed()} ${symbol}`,
    total: `${formatNumber(bn(amountDisplay).plus(fee))} ${symbol}`,
  };
}
