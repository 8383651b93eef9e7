// What may be bridged, and what it comes to. Amounts are in coins.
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
  /** On the main chain, for KELV that comes back. */
  destination: string;
};

/** With at most 6 fraction digits. */
export const roundToSixDecimals = (amount: DecimalInput): string =>
  bn(bn(amount).toFixed(6)).toFixed();

type Balance = { txMaxSpendable?: DecimalInput; availableBalance?: DecimalInput };

/** What can be spent of the main chain's coins besides the fee; nothing while that is unknown. */
export function availableKelv(balance: Balance | undefined, fee: string): string | undefined {
  if (!balance) return undefined;
  const most = bn(toCoins(balance.txMaxSpendable ?? balance.availableBalance)).minus(fee);
  return most.gt(0) ? most.toFixed() : "0";
}

/** `available` counts for KELV alone: WKELV is paid later, and the order is made before. */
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
    /** As it is shown, saved and sent. */
    amount,
    least,
    isShort,
    /** Takes the bridge longer. */
    isLarge: bn(amount).gte(LARGE_ORDER_THRESHOLD),
    mayOrder: isCovered && bn(amount).gte(least),
    total: isKelv ? roundToSixDecimals(bn(amount).plus(fee)) : amount || "0",
  };
}
