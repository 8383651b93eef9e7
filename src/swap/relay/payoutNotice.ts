// How much of an order has been paid out, if that takes several payments.
import { bn } from "@/base/amounts/decimal";
import { formatSwapSmallestUnitAmount, NO_AMOUNT } from "./amounts";
import type { SwapOrder } from "./order";

export type SwapPayoutPaymentRow = {
  /** Its position among the payments, starting at 1. */
  index: number;
  amount: string;
  state: "paid" | "processing";
};

export type SwapPayoutNotice = {
  paid: string;
  total: string;
  /** From 0 to 1. */
  progress: number;
  payments: SwapPayoutPaymentRow[];
  done: number;
  processingIndexes: number[];
};

function shareOf(paidAmount: string | undefined, totalAmount: string | undefined): number {
  const [paid, total] = [bn(paidAmount), bn(totalAmount)];
  if (!paid.isFinite() || !total.isFinite() || !paid.gt(0) || !total.gt(0)) return 0;
  return paid.gte(total) ? 1 : paid.div(total).toNumber();
}

/** Undefined for a single payment, since the order's stage says enough. */
export function getSwapPayoutNotice(
  { status, payout }: SwapOrder,
  decimals: number | undefined,
): SwapPayoutNotice | undefined {
  if (!payout || (status !== "sending" && status !== "completed")) return undefined;
  const textOf = (amount: string | undefined) =>
    formatSwapSmallestUnitAmount(amount, decimals, "status");
  const [paid, total] = [textOf(payout.paid_amount), textOf(payout.total_amount)];
  if (paid === NO_AMOUNT || total === NO_AMOUNT) return undefined;
  const payments = (payout.payments ?? [])
    .map((payment, index): SwapPayoutPaymentRow => ({
      index: index + 1,
      amount: textOf(payment.amount),
      state: payment.status === "paid" ? "paid" : "processing",
    }))
    .filter(({ amount }) => amount !== NO_AMOUNT);
  if (payments.length === 1) return undefined;
  const processing = payments.filter(({ state }) => state === "processing");
  return {
    paid,
    total,
    progress: shareOf(payout.paid_amount, payout.total_amount),
    payments,
    done: payments.length - processing.length,
    processingIndexes: processing.map(({ index }) => index),
  };
}
