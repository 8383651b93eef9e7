import { toSubUnits, type Coins } from "@/base/amounts/kelv";
import type { TextKey } from "@/i18n/keys";
import { useCurrentStatus } from "../accounts/currentStatus";
import { classifyKelvGasShortfall, GAS_SHORTFALL_TEXT } from "./shortfall";

/**
 * Whether the current account has enough KELV for this network fee. While the balance is unknown, `canPay` is false,
 * but there's no `shortfall`.
 */
export function useKelvFeeCheck(fee: Coins) {
  const { data: status, isError: hasFailed } = useCurrentStatus();
  const { txMaxSpendable: spendable, totalBalance: total } = status ?? {};
  const isKnown = !hasFailed && spendable !== undefined;
  const shortfall = isKnown
    ? classifyKelvGasShortfall({ spendable, total, required: toSubUnits(fee) })
    : undefined;
  const problem: TextKey | undefined = shortfall
    ? GAS_SHORTFALL_TEXT[shortfall]
    : hasFailed
      ? "common:networkUnstable"
      : undefined;
  return {
    isKnown,
    canPay: isKnown && !shortfall,
    shortfall,
    /** Explains why the fee can't be paid, if there's a known reason. */
    problem,
    spendable,
  };
}
