// What's wrong with the amount of a swap against a stablecoin.
import { bn } from "@/base/amounts/decimal";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { brokenLimit, type SwapLimits } from "@/swap/form/swapAmounts";
import {
  isSwapUsdtBalanceInsufficient,
  type SwapGasPaymentMethod,
} from "@/swap/gasless/gasPayment";
import type { FieldError } from "./swapFormState";
import { saleProblem } from "./tokenSide";

/**
 * The first problem found wins: the balance, then the fee on top of it, then the limits, and last
 * the estimate. With a balance of 30 and a minimum of 50, buying with 40 is "insufficient", not
 * "belowMin".
 */
export function serviceFieldError({
  amountRaw,
  estimatedReceiveValue,
  buy,
  sale,
  ...limits
}: SwapLimits & {
  amountRaw: bigint | undefined;
  estimatedReceiveValue: string;
  /** Either `buy` or `sale` is set. */
  buy?: { balance: bigint | undefined; method: SwapGasPaymentMethod; fee: bigint | undefined };
  sale?: { item: NvtItem | undefined; gas: { gasless: boolean; fee: string | undefined } };
}): FieldError | undefined {
  if (amountRaw === undefined) return undefined;
  // An unknown balance skips this check instead of counting as 0.
  if (buy?.balance !== undefined && amountRaw > buy.balance) return "insufficient";
  if (buy && isSwapUsdtBalanceInsufficient(buy.method, buy.balance, amountRaw, buy.fee)) {
    return "gaslessInsufficient";
  }
  // Without a sale, or without a problem in it, `??` moves on to the limits.
  const problem =
    (sale && saleProblem(amountRaw, sale.item, sale.gas)) ?? brokenLimit(amountRaw, limits);
  if (problem) return problem;
  // An empty estimate is no error, but "0" is.
  return estimatedReceiveValue && !bn(estimatedReceiveValue).gt(0) ? "belowFee" : undefined;
}
