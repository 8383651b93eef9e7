// Explains to the user why the account's balances don't cover a payment in tokens.
import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { toSubUnits, type Coins } from "@/base/amounts/kelv";
import type { Translate } from "@/i18n/keys";
import type { CurrentStatus } from "../accounts/currentStatus";
import { classifyKelvGasShortfall, GAS_SHORTFALL_TEXT } from "../payment/shortfall";
import { tokenShortfall } from "../payment/shortfallText";
import { tokenAmount } from "./tokenAmount";
import type { NvtItem } from "./tokenClient";

/**
 * `amountSubUnit` is a whole number written as text, and `unitScale` must match the loaded token's
 * scale.
 */
export type TokenPayment = {
  identifier: string;
  unitScale: number;
  amountSubUnit: string;
  symbol: string;
};

/**
 * The fee on top of the amount: in sub-units of the token, or in KELV. If it's undefined, only the amount is checked.
 */
export type FeeOnTop = { inToken: string } | { inKelv: Coins } | undefined;

/**
 * A missing value is tested as empty text and fails. "12" passes, while "1.5", "-3" and "1e3"
 * don't.
 */
const isWholeNumber = (text: string | undefined): text is string => /^\d+$/.test(text ?? "");

/**
 * Returns undefined if nothing stands in the way. Data that is missing or malformed gives the
 * "unavailable" text, so it's never mistaken for a sufficient balance. The token is checked before
 * KELV, so a token shortfall is the one reported if both fall short.
 */
export function paymentBalanceProblem(
  t: Translate,
  { identifier, unitScale, amountSubUnit, symbol }: TokenPayment,
  fee: FeeOnTop,
  { token, kelv }: { token?: NvtItem | null; kelv?: CurrentStatus },
): string | undefined {
  const unavailable = t("wallet:paymentSend.balanceUnavailable");
  const spendable = token?.txMaxSpendable;
  // Under a different scale, the same sub-units would be a different amount of the token, so a
  // mismatch counts as unavailable.
  const isValid =
    token?.identifier === identifier &&
    bn(token.unitScale).eq(unitScale) &&
    isWholeNumber(amountSubUnit) &&
    bn(amountSubUnit).gt(0) &&
    isWholeNumber(spendable);
  if (!isValid) return unavailable;

  const feeInToken = fee && "inToken" in fee ? fee.inToken : "0";
  if (!isWholeNumber(feeInToken)) return unavailable;
  // With an amount of 500 and a fee of 20 in the token, a spendable 520 is enough and 519 isn't.
  const required = bn(amountSubUnit).plus(feeInToken);
  if (required.gt(spendable)) {
    const text = (subUnits: typeof required | string) =>
      formatNumber(tokenAmount(subUnits, unitScale));
    // The general texts are used only if `tokenShortfall` has no explanation of its own.
    return (
      tokenShortfall(t, token, required, { symbol, unitScale }) ??
      t(
        bn(feeInToken).gt(0)
          ? "wallet:paymentSend.insufficientTotal"
          : "wallet:paymentSend.insufficientAmount",
        { required: text(required), available: text(spendable), symbol },
      )
    );
  }
  if (!fee || "inToken" in fee) return undefined;
  // A KELV fee of 0 is treated as unknown, not as free.
  if (!isWholeNumber(kelv?.txMaxSpendable) || !bn(fee.inKelv).gt(0)) return unavailable;
  const shortfall = classifyKelvGasShortfall({
    spendable: kelv.txMaxSpendable,
    total: kelv.totalBalance,
    required: toSubUnits(fee.inKelv),
  });
  return shortfall && t(GAS_SHORTFALL_TEXT[shortfall]);
}
