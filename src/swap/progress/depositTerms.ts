// What an order's deposit costs, as shown to the user for confirmation.
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import { depositFeeText } from "../form/useSwapGasPrecondition";
import { formatSwapSmallestUnitAmountWithSymbol, NO_AMOUNT } from "../relay/amounts";
import type { SwapOrder } from "../relay/order";
import { orderTermsOf } from "../payment/payableOrder";
import type { DepositRun } from "./useDepositRun";
import type { SwapProgress } from "./useSwapProgress";

/** The deposit's network fee. Undefined while it's loading. */
export function feeTextOf(
  progress: SwapProgress,
  { nativeFee }: Pick<DepositRun, "nativeFee">,
): string | undefined {
  const { order, mode, payment, sides, gaslessAmounts, coinFee, wallet, isFeeLoading } = progress;
  if (!order) return NO_AMOUNT;
  if (mode === "token") {
    if (!payment.gasless) return `${progress.kelvFee ?? GAS_FEE_DEFAULT} KELV`;
    const symbol = payment.token?.symbol ?? "TOVI";
    const decimals = payment.decimals ?? sides.token.decimals;
    return formatSwapSmallestUnitAmountWithSymbol(payment.fee, decimals, symbol, "progress");
  }
  if (mode === "native") {
    const fee = nativeFee ?? coinFee.fee;
    const text = wallet.chain && depositFeeText(fee, wallet.chain);
    return text ?? (isFeeLoading ? undefined : NO_AMOUNT);
  }
  const { fee, decimals } = gaslessAmounts ?? {};
  if (fee === undefined && isFeeLoading) return undefined;
  const { symbol } = sides.stablecoin;
  return formatSwapSmallestUnitAmountWithSymbol(fee, decimals, symbol, "progress");
}

/** What leaves the wallet, in base units. */
export function paidAmountOf(
  order: SwapOrder,
  { mode, payment, sides, gaslessAmounts }: SwapProgress,
) {
  const isGasless = mode === "relay" || mode === "forward";
  const withFee =
    mode === "token" && payment.gasless && payment.fee !== undefined && order.amount_in
      ? String(BigInt(order.amount_in) + BigInt(payment.fee))
      : undefined;
  return {
    isGasless,
    /** The amount includes the network fee, which is paid in the token. */
    includesTokenFee: withFee !== undefined,
    amount: withFee ?? (isGasless ? gaslessAmounts?.total : undefined) ?? order.amount_in,
    decimals: (isGasless ? gaslessAmounts?.decimals : undefined) ?? sides.paid.decimals,
  };
}

/** What the user agrees to by confirming, except for a network fee in the chain's native coin. */
export const termsOf = (progress: SwapProgress): string => {
  const { order } = progress;
  return order ? `${paidAmountOf(order, progress).amount} ${orderTermsOf(order)}` : "";
};
