/*
 * Turns the typed target and value into messages, cost figures and a job that can be started. The
 * chosen option and the account's fee feed two calculations: an estimate for display, and a
 * validation that yields either an error or an order. Both use the same number of outputs per
 * round, so the price shown matches the plan that was checked. `start` passes the validated order
 * to the job store, and nothing is stored before that.
 */
import {
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
} from "@/base/addresses/addresses";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { amountFormatted, formatNumber } from "@/base/amounts/formatNumber";
import { toSubUnits } from "@/base/amounts/kelv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { useGetSummary } from "../../node/chainQueries";
import { getDefaultGasFee } from "../../payment/feeRules";
import { useUtxoSplitJobStore } from "../../payment/outputs/useUtxoSplitJobStore";
import { useKelvFeeCheck } from "../../payment/useKelvFeeCheck";
import { decimalsFromUnitScale, tokenAmount } from "../../tokens/tokenAmount";
import {
  estimateUtxoSplit,
  minSplitValue,
  maxSplitRounds,
  parseSplitTarget,
  UTXO_SPLIT_MAX_TARGET,
  UTXO_SPLIT_MIN_TARGET,
  utxoSplitPiecesPerRound,
  validateUtxoSplit,
  type UtxoSplitProblem,
} from "../split/splitPlan";
import type { UtxoSplitOption } from "./useSplitOptions";

/**
 * KELV can be split from any account, but a token needs one of the two pseudonym address types.
 */
const canBeSplit = ({ shortAddress = "" }: DAZAccount, { asset }: UtxoSplitOption): boolean =>
  asset === "kelv" || isDAZPseudonymAddress(shortAddress) || isDAZPseudonymCTAddress(shortAddress);

/** Validates what the user typed, and returns the messages to show. `start` begins the split. */
export function useSplitForm(
  account: DAZAccount,
  option: UtxoSplitOption | undefined,
  { target, value }: { target: string; value: string },
) {
  const { t } = useTranslation("wallet");
  const { shortAddress = "" } = account;
  // The defaults let the hooks below run before an asset is chosen. `startCount` stays undefined
  // then, so there is no estimate and the form can't be complete.
  const { asset = "nvt", symbol = "", unitScale = 1, totalNumOfUTXO: startCount } = option ?? {};
  // The remote configuration may load after the screen opens.
  const fee = useServerConfigStore(() => getDefaultGasFee(account));
  const feeSubUnit = toSubUnits(fee);
  const kelv = useKelvFeeCheck(fee);

  const piecesPerRound = utxoSplitPiecesPerRound(asset, isDAZFullPrivacyAddress(shortAddress));
  // Gives a number if the target is usable and otherwise the name of a problem, which is why the
  // type is tested next.
  const targetCount = parseSplitTarget(target, startCount);
  const hasTarget = typeof targetCount === "number" && startCount !== undefined;
  const pace = useGetSummary(hasTarget).data?.payload.avgBlockTimeLast1k;
  const estimate = hasTarget
    ? estimateUtxoSplit(startCount, targetCount, pace, piecesPerRound)
    : undefined;
  const rounds = estimate?.rounds ?? 0;
  // Fees are paid in KELV. They reduce the amount to split only if that is KELV too; for a token,
  // `kelv.shortfall` covers them.
  const feeInAsset = asset === "kelv" ? feeSubUnit : "0";
  const minValue = minSplitValue(asset);
  const { error, suggestedValueSubUnit, order } = validateUtxoSplit({
    targetCount: target,
    unitValue: value,
    unitScale,
    spendableSubUnit: option?.txMaxSpendable,
    currentUtxoCount: startCount,
    minValueSubUnit: minValue,
    piecesPerRound,
    feePerRoundSubUnit: feeInAsset,
  });

  const digits = decimalsFromUnitScale(unitScale) ?? 0;
  // Rounds down, so that a balance is never shown as larger than it is.
  const format = (amount: DecimalInput) => amountFormatted(amount, digits, "floor");
  const inUnits = (subUnits: DecimalInput) => format(tokenAmount(subUnits, unitScale));

  const problemText = (problem: UtxoSplitProblem): string | undefined => {
    // An empty field gives no message, though it still keeps the form incomplete. This way a form
    // that hasn't been filled in doesn't open with errors.
    switch (problem) {
      case "targetInvalid":
        return target ? t("utxoSplitting.errors.targetInvalid") : undefined;
      case "targetBelowMin":
        return t("utxoSplitting.errors.targetBelowMin", { min: UTXO_SPLIT_MIN_TARGET });
      case "targetAboveMax":
        return t("utxoSplitting.errors.targetAboveMax", { max: UTXO_SPLIT_MAX_TARGET });
      case "targetNotAboveCurrent":
        return t("utxoSplitting.errors.targetNotAboveCurrent", { count: startCount });
      case "valueInvalid":
        return value ? t("utxoSplitting.errors.valueInvalid") : undefined;
      case "valueBelowMin":
        return t("utxoSplitting.errors.valueBelowMin", { min: inUnits(minValue), symbol });
      case "exceedsBalance": {
        // Shows what is left after the planned fees. With 100000000 sub-units, a fee of 200000 and
        // one round, that is 99800000.
        const balance = bn(option?.txMaxSpendable).minus(bn(feeInAsset).times(rounds));
        return t("utxoSplitting.errors.exceedsBalance", {
          target,
          value: formatNumber(value),
          symbol,
          balance: inUnits(balance),
        });
      }
    }
  };

  // `order` exists only if validation found no error. The output count is required as well,
  // because validation accepts a missing count but the job needs a starting point.
  const isComplete =
    option !== undefined &&
    order !== undefined &&
    startCount !== undefined &&
    !kelv.shortfall &&
    canBeSplit(account, option);

  // `feeTotal` counts at least one round, so a price appears before a target is typed. `ceiling`
  // is the most that the split may cost: going from 1 to 50 outputs with 3 added per round takes
  // 17 rounds, so the ceiling is 34 fees.
  return {
    isComplete,
    problem: error && problemText(error),
    feeProblem: kelv.shortfall && kelv.problem && t(kelv.problem),
    /** As the user would type it. */
    suggestion: suggestedValueSubUnit && tokenAmount(suggestedValueSubUnit, unitScale).toFixed(),
    format,
    plan: estimate && rounds > 0 ? t("utxoSplitting.plan", estimate) : undefined,
    feeTotal: t("utxoSplitting.feeTotal", {
      total: formatNumber(bn(fee).times(Math.max(1, rounds))),
      rounds,
      fee: formatNumber(fee),
    }),
    ceiling:
      hasTarget && rounds > 0
        ? t("own:split.ceiling", {
            most: formatNumber(
              bn(fee).times(maxSplitRounds(startCount, targetCount, piecesPerRound)),
            ),
          })
        : undefined,
    start: () => {
      // Repeated here so that a call from a disabled button does nothing. It also tells TypeScript
      // that `option` and `order` are defined.
      if (!isComplete) return;
      const { identifier } = option;
      const { splitTargetCount, minChangeValueSubUnit } = order;
      console.log("[UTXO split] job start", {
        identifier,
        startCount,
        targetCount: splitTargetCount,
        minChangeValueSubUnit,
      });
      // The job gets copies of the current fee, count and pieces per round, so later changes to
      // the form or the configuration don't alter these arguments. The target and value come from
      // `order`, already parsed and in sub-units.
      useUtxoSplitJobStore.getState().start({
        asset,
        identifier,
        symbol,
        unitScale,
        networkMode: accountNetworkMode(account),
        accountAddress: shortAddress,
        piecesPerRound,
        startCount,
        targetCount: splitTargetCount,
        minChangeValueSubUnit,
        feeSubUnit,
      });
    },
  };
}
