// Finds out why the balance doesn't cover a payment. For example, part of it may still be pending.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { TextKey } from "@/i18n/keys";

/** All in the same unit. */
export type SpendFigures = {
  /** Includes the fee if it's paid from the same balance. */
  required?: DecimalInput;
  /** The most that one transaction can spend now. */
  spendable?: DecimalInput;
  available?: DecimalInput;
  total?: DecimalInput;
  pending?: DecimalInput;
};

/** Missing and infinite values become NaN, so that every comparison with them is false. */
function figure(value: DecimalInput) {
  const decimal = bn(value === "" || value == null ? NaN : value);
  return decimal.isFinite() ? decimal : bn(NaN);
}

export const isPendingChangeShortfall = (figures: SpendFigures): boolean =>
  figure(figures.pending).gt(0) &&
  figure(figures.required).gt(figure(figures.spendable)) &&
  figure(figures.required).gt(figure(figures.available)) &&
  figure(figures.total).gte(figure(figures.required));

/**
 * "change": part of the balance is still pending. "total": the balance is too small. "cap": a single transaction can't
 * spend that much.
 */
export function spendShortfallKind(figures: SpendFigures): "change" | "total" | "cap" {
  if (isPendingChangeShortfall(figures)) return "change";
  return figure(figures.required).gt(figure(figures.total)) ? "total" : "cap";
}

export function formatChangePendingAmount(spendable: DecimalInput, divisor: DecimalInput = 1) {
  const amount = figure(spendable).div(figure(divisor));
  return amount.isFinite() && figure(divisor).gt(0) ? formatBalanceDisplay(amount) : "0";
}

type FeeFigures = { spendable?: DecimalInput; total?: DecimalInput; required?: DecimalInput };

/** "locked": the balance would cover the fee, but part of it can't be spent yet. */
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
