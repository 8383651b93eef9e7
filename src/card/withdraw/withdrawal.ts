// What can be withdrawn from a card, and what arrives in the wallet.
import { bn, ceil } from "@/base/amounts/decimal";
import { BigNumber } from "bignumber.js";
import { isDAZPseudonymAddress, isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import type { TextKey } from "@/i18n/keys";
import type { BrelCard, BrelTopupSettings } from "../client/cardSchemas";
import { serviceFee } from "../funding/serviceFee";

const USD_DECIMALS = 2;

/** Only accounts with one of these kinds of addresses can hold the token. */
export const canReceiveTovi = (address: string): boolean =>
  isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address);

/**
 * The withdrawal's fee, what's wrong with its amount, and, if the exchange rate is known, how much arrives in the
 * wallet.
 */
export function withdrawalOf(
  amountText: string,
  { last_known_balance: balance }: Pick<BrelCard, "last_known_balance">,
  settings: BrelTopupSettings | undefined,
) {
  const amount = amountText.trim();
  const isValid = /^\d+(\.\d{1,2})?$/.test(amount) && bn(amount).gt(0);
  const isOverBalance = isValid && balance !== undefined && bn(amount).gt(balance);
  const isBelowMinimum = isValid && bn(amount).lt(bn(settings?.min_withdraw_usd));
  const { withdraw_fee_type: type, withdraw_fee_value: value } = settings ?? {};
  const fee =
    isValid && type !== undefined && value !== undefined
      ? ceil(serviceFee(type, value, amount, USD_DECIMALS), USD_DECIMALS)
      : undefined;
  const isConsumed = fee !== undefined && bn(fee).gte(amount);
  const errors: TextKey[] = [];
  if (amount !== "" && !isValid) errors.push("card:withdraw.errAmount");
  if (isOverBalance) errors.push("card:withdraw.errOverBalance");
  if (isBelowMinimum) errors.push("card:withdraw.errBelowMin");
  if (isConsumed) errors.push("card:withdraw.errFeeConsumes");

  const rate = bn(settings?.tovi_to_usd_rate);
  const hasEstimate = isValid && !isConsumed && rate.isFinite() && rate.gt(0);
  const digits = settings?.tovi_decimals ?? USD_DECIMALS;
  return {
    amount,
    fee,
    errors,
    isPossible: isValid && errors.length === 0,
    /** In tokens. */
    estimate: hasEstimate
      ? bn(amount)
          .minus(bn(fee))
          .div(rate)
          .decimalPlaces(digits, BigNumber.ROUND_DOWN)
          .toFixed(digits)
      : undefined,
  };
}

const ERROR_PHRASES: readonly (readonly [phrase: string, key: TextKey])[] = [
  ["below the minimum", "card:withdraw.errBelowMin"],
  ["exceeds the card balance", "card:withdraw.errOverBalance"],
  ["fee leaves no", "card:withdraw.errFeeConsumes"],
  ["payout is unavailable", "card:withdraw.errPayoutUnavailable"],
];

/**
 * The error to show for a failed withdrawal. Most of the service's rejections can only be told apart by their messages.
 */
export function withdrawErrorKey(failure: unknown): TextKey {
  const { error } = fieldsOf(failure instanceof HttpError ? failure.response?.data : undefined);
  const message = typeof error === "string" ? error : "";
  return (
    ERROR_PHRASES.find(([phrase]) => message.includes(phrase))?.[1] ?? "card:withdraw.errCreate"
  );
}
