// Why a payment doesn't fit into the balance: part of it may only be waiting.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { TextKey } from "@/i18n/keys";

/** All in one unit. */
export type SpendFigures = {
  /** With the fee, where it is paid from the same balance. */
  required?: DecimalInput;
  /** The most that one transaction can spend now. */
  spendable?: DecimalInput;
  available?: DecimalInput;
  total?: DecimalInput;
  pending?: DecimalInput;
};

/** What is missing or endless compares as false with everything, itself included. */
function figure(value: DecimalInput) {
  const decimal = bn(value === "" || value == null ? NaN : value);
  return decimal.isFinite() ? decimal : bn(NaN);
}

export const isPendingChangeShortfall = (figures: SpendFigures): boolean =>
  figure(figures.pending).gt(0) &&
  figure(figures.required).gt(figure(figures.spendable)) &&
  figure(figures.required).gt(figure(figures.available)) &&
  figure(figures.total).gte(figure(figures.required));

/** "change": part of the balance is waiting. "total": it is too small. "cap": one transaction can't take it. */
export function spendShortfallKind(figures: SpendFigures): "change" | "total" | "cap" {
  if (isPendingChangeShortfall(figures)) return "change";
  return figure(figures.required).gt(figure(figures.total)) ? "total" : "cap";
}

export function formatChangePendingAmount(spendable: DecimalInput, divisor: DecimalInput = 1) {
  const amount = figure(spendable).div(figure(divisor));
  return amount.isFinite() && figure(divisor).gt(0) ? formatBalanceDisplay(amount) : "0";
}

type FeeFigures = { spendable?: DecimalInput; total?: DecimalInput; required?: DecimalInput };

/** "locked": the balance would cover the fee, but part of it is waiting. */
export function classifyKelvGasShortfall({
  spendable,
  total,
  required,
}: FeeFigures): "locked" | "insufficient" | undefined {
  if (!figure(spendable).lt(figure(required))) return undefined;
  return figure(total).gte(figure(required)) ? "locked" : "insufficient";
}

export const GAS_SHORTFALL_TEXT = {
  locked: "wallet:spendableBalance.gasLocked",
  insufficient: "wallet:spendableBalance.gasInsufficient",
} satisfies Record<string, TextKey>;
