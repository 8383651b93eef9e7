// Checks whether a transfer pays an order. All kinds of orders use the same comparison.
import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { areAddressesEqual } from "@/contacts/addressRules";
import { DECIMAL_AMOUNT } from "@/contacts/scanning/paymentLink";
import { OrderError, orderError } from "./orderError";

/** A transfer that is about to be sent. */
export type PaymentTransfer = {
  recipient: string;
  amountSubUnit: string;
  /** Sub-units in one coin or token. */
  unitScale: number;
  /** "KELV" or the token's symbol. */
  tokenName: string;
  identifier?: string;
  /** Empty if there is none. */
  memo: string;
};

const lowerCase = (text = "") => text.toLowerCase();

/** Whether both have the same recipient, asset, and memo. Amounts may differ. */
export const isSameTransfer = (
  one: Omit<PaymentTransfer, "amountSubUnit">,
  other: Omit<PaymentTransfer, "amountSubUnit">,
): boolean =>
  areAddressesEqual(one.recipient, other.recipient, "KELV") &&
  lowerCase(one.tokenName) === lowerCase(other.tokenName) &&
  lowerCase(one.identifier) === lowerCase(other.identifier) &&
  one.unitScale === other.unitScale &&
  one.memo === other.memo;

export const isSameAmount = (one: string, other: string): boolean =>
  /^\d+$/.test(one) && /^\d+$/.test(other) && BigInt(one) === BigInt(other);

/** In sub-units. Undefined unless `amount` is a plain decimal above 0 with no more decimals than the asset has. */
export function subUnitsOf(amount: string, unitScale: number): string | undefined {
  if (!DECIMAL_AMOUNT.test(amount) || !Number.isSafeInteger(unitScale) || unitScale <= 0) {
    return undefined;
  }
  const subUnits = bn(amount).times(unitScale);
  return subUnits.isInteger() && subUnits.gt(0) ? subUnits.toFixed() : undefined;
}

/** Like `subUnitsOf`, but throws if the amount is invalid. */
export function merchantAmountSubUnits(amount: string, unitScale: number): string {
  const subUnits = subUnitsOf(amount, unitScale);
  if (!subUnits) throw orderError("changed");
  return subUnits;
}

export const amountMismatchError = (expected: string, actual: string, symbol: string) =>
  new OrderError("wallet:paymentSend.orderAmountMismatch", {
    expected: formatNumber(expected),
    actual: formatNumber(actual),
    symbol,
  });
