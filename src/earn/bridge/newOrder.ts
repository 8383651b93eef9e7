// Checks the amount of a new bridge order and adds up its total. Amounts are in coins.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { toCoins } from "@/base/amounts/kelv";
import { withoutTrailingPoint } from "@/send/form/typedAmount";
import {
  LARGE_ORDER_THRESHOLD,
  MIN_BRIDGE_AMOUNT_KELV,
  MIN_BRIDGE_AMOUNT_WKELV,
} from "../contracts/terms";
import type { BridgeDirection } from "./order";

export type BridgeFields = {
  direction: BridgeDirection;
  /** As typed. */
  amount: string;
  /** The address on the Norvane chain that receives the KELV. Not used for orders paid in KELV. */
  destination: string;
};

export const roundToSixDecimals = (amount: DecimalInput): string =>
  bn(bn(amount).toFixed(6)).toFixed();

type Balance = { txMaxSpendable?: DecimalInput; availableBalance?: DecimalInput };

/** The KELV that's left to spend after the fee. Undefined while the balance is unknown. */
export function availableKelv(balance: Balance | undefined, fee: string): string | undefined {
  if (!balance) return undefined;
  const most = bn(toCoins(balance.txMaxSpendable ?? balance.availableBalance)).minus(fee);
  return most.gt(0) ? most.toFixed() : "0";
}

/** `available` only limits orders paid in KELV. The WKELV balance is checked when the order is paid. */
export function checkAmount(
  { direction, amount: typed }: Pick<BridgeFields, "direction" | "amount">,
  { available, fee }: { available: string | undefined; fee: string },
) {
  const isKelv = direction === "KELV_TO_WKELV";
  const amount = withoutTrailingPoint(typed);
  const least = isKelv ? MIN_BRIDGE_AMOUNT_KELV : MIN_BRIDGE_AMOUNT_WKELV;
  const isShort = isKelv && available !== undefined && bn(amount).gt(available);
  const isCovered = !isKelv || (available !== undefined && !isShort);
  return {
    /** As it's shown, saved, and sent. */
    amount,
    least,
    isShort,
    /** The bridge takes longer for large orders. */
    isLarge: bn(amount).gte(LARGE_ORDER_THRESHOLD),
    mayOrder: isCovered && bn(amount).gte(least),
    total: isKelv ? roundToSixDecimals(bn(amount).plus(fee)) : amount || "0",
  };
}
