// The rules of a swap against a stablecoin: it is one to one, less the relay's fee.
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { wholeUnits } from "@/otherassets/assets/units";
import { payableRaw, truncateTradeMaxAmountRaw, type TypedAmount } from "@/swap/form/amountInput";
import {
  getSwapPayFromReceive,
  getSwapPercentFeeAbsolute,
  getSwapReceiveFromPay,
} from "@/swap/form/swapAmounts";
import {
  isSwapUsdtBalanceInsufficient,
  type SwapGasPaymentMethod,
} from "@/swap/gasless/gasPayment";
import type { FieldError } from "./swapFormState";
import { saleProblem } from "./tokenSide";

/** What isn't known yet is missing. */
export type SwapTerms = {
  feeType: string;
  feeValue: string | undefined;
  payDecimals: number | undefined;
  receiveDecimals: number | undefined;
  payInputDecimals: number;
};

function payFor(typed: TypedAmount, terms: SwapTerms): string {
  if (typed.source === "pay") return typed.value;
  const { payDecimals } = terms;
  if (payDecimals === undefined) return "";
  const fee = { ...terms, payDecimals };
  return getSwapPayFromReceive({ ...fee, receiveAmount: typed.value }) ?? "";
}

export function quoteServiceSwap(typed: TypedAmount, terms: SwapTerms) {
  const { feeType, feeValue, payDecimals, receiveDecimals } = terms;
  const amount = payFor(typed, terms);
  const isKnown = payDecimals !== undefined && receiveDecimals !== undefined;
  const estimatedReceiveValue = isKnown
    ? getSwapReceiveFromPay({ ...terms, payAmount: amount, payDecimals, receiveDecimals })
    : "";
  const estimatedReceive =
    estimatedReceiveValue && amountFormatted(estimatedReceiveValue, receiveDecimals, "floor");
  return {
    amount,
    /** In base units. */
    amountRaw: payableRaw(amount, payDecimals),
    estimatedReceiveValue,
    estimatedReceive,
    receiveAmount: typed.source === "receive" ? typed.value : estimatedReceive,
    percentFeeAbsolute:
      feeType === "percent" && payDecimals !== undefined
        ? getSwapPercentFeeAbsolute(amount, feeValue, payDecimals)
        : undefined,
  };
}

type Limits = { minAmountRaw: bigint | undefined; maxAmountRaw: bigint | undefined };

/** As the user would type it. */
export function mostToSwap(
  balance: bigint | undefined,
  maxAmountRaw: bigint | undefined,
  payDecimals: number,
  payInputDecimals: number,
): string {
  if (balance === undefined || balance <= 0n) return "0";
  const most = maxAmountRaw !== undefined && maxAmountRaw < balance ? maxAmountRaw : balance;
  return wholeUnits(truncateTradeMaxAmountRaw(most, payDecimals, payInputDecimals), payDecimals);
}

export function serviceFieldError({
  amountRaw,
  estimatedReceiveValue,
  minAmountRaw,
  maxAmountRaw,
  buy,
  sale,
}: Limits & {
  amountRaw: bigint | undefined;
  estimatedReceiveValue: string;
  /** One of the two. */
  buy?: { balance: bigint | undefined; method: SwapGasPaymentMethod; fee: bigint | undefined };
  sale?: { item: NvtItem | undefined; gas: { gasless: boolean; fee: string | undefined } };
}): FieldError | undefined {
  if (amountRaw === undefined) return undefined;
  if (buy?.balance !== undefined && amountRaw > buy.balance) return "insufficient";
  if (buy && isSwapUsdtBalanceInsufficient(buy.method, buy.balance, amountRaw, buy.fee)) {
    return "gaslessInsufficient";
  }
  const shortfall = sale && saleProblem(amountRaw, sale.item, sale.gas);
  if (shortfall) return shortfall;
  if (minAmountRaw !== undefined && amountRaw < minAmountRaw) return "belowMin";
  if (maxAmountRaw !== undefined && amountRaw > maxAmountRaw) return "aboveMax";
  return estimatedReceiveValue && !bn(estimatedReceiveValue).gt(0) ? "belowFee" : undefined;
}
