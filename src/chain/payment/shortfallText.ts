import type { DecimalInput } from "@/base/amounts/decimal";
import type { Translate } from "@/i18n/keys";
import { formatChangePendingAmount, spendShortfallKind, type SpendFigures } from "./shortfall";

/** Of a token, or of the account's KELV. */
type Balances = {
  txMaxSpendable?: DecimalInput;
  availableBalance?: DecimalInput;
  totalBalance?: DecimalInput;
  pendingBalance?: DecimalInput;
};
type Unit = { symbol: string; unitScale: DecimalInput };

/**
 * Why an amount doesn't fit, where the balance explains it: the form says it in place of its own message. The
 * figures are in the smallest units.
 */
export function shortfallText(
  t: Translate,
  figures: SpendFigures,
  { symbol, unitScale }: Unit,
): string | undefined {
  switch (spendShortfallKind(figures)) {
    case "change": {
      const amount = formatChangePendingAmount(figures.spendable, unitScale);
      return t("wallet:send.changePending", { symbol, amount });
    }
    case "total":
      return t("wallet:send.insufficientFunds", { symbol });
    default:
      return undefined;
  }
}

/** The same from the balances as the node tells them. */
export const tokenShortfall = (
  t: Translate,
  balances: Balances,
  required: DecimalInput,
  unit: Unit,
): string | undefined => {
  const { txMaxSpendable: spendable, availableBalance: available } = balances;
  const { totalBalance: total, pendingBalance: pending } = balances;
  return shortfallText(t, { required, spendable, available, total, pending }, unit);
};
