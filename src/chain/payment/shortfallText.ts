import type { DecimalInput } from "@/base/amounts/decimal";
import type { Translate } from "@/i18n/keys";
import { formatChangePendingAmount, spendShortfallKind, type SpendFigures } from "./shortfall";

/** The balances of a token, or of the account's KELV. */
type Balances = {
  txMaxSpendable?: DecimalInput;
  availableBalance?: DecimalInput;
  totalBalance?: DecimalInput;
  pendingBalance?: DecimalInput;
};
type Unit = { symbol: string; unitScale: DecimalInput };

/**
 * Explains why the balance doesn't cover an amount. If this returns undefined, the form shows its own message.
 * `figures` are in sub-units.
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

/** The same, based on the balances that the node reports. */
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
