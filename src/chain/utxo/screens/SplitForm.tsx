import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import {
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
} from "@/app/base/addresses/addresses";
import { bn, type DecimalInput } from "@/app/base/amounts/decimal";
import { amountFormatted, formatNumber } from "@/app/base/amounts/formatNumber";
import { toSubUnits } from "@/app/base/amounts/kelv";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/app/base/settings/useAppSettingsStore";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "@/ui/kit/buttons/OutlinedButton";
import { TOUCH_SIZE } from "@/ui/kit/measures/measures";
import { BalanceNotice } from "@/ui/kit/notices/BalanceNotice";
import { useWayTo } from "@/ui/kit/parts/useWayTo";
import { ConfirmTransactionDrawer } from "@/ui/kit/summary/ConfirmTransactionDrawer";
import { SummaryRow } from "@/ui/kit/summary/SummaryRow";
import { Text } from "@/ui/kit/text/Text";
import { accountNetworkMode, type DAZAccount } from "../../accounts/account";
import { useGetSummary } from "../../node/chainQueries";
import { decimalsFromUnitScale, tokenAmount } from "../../tokens/tokenAmount";
import { useConfirmRoad } from "../../wallet/confirm/useConfirmRoad";
import { getDefaultGasFee } from "../../wallet/feeRules";
import { AmountField } from "../../wallet/form/AmountField";
import { FieldMessage } from "../../wallet/form/FieldMessage";
import { fieldStyle } from "../../wallet/form/formStyle";
import { SendFormPage } from "../../wallet/form/SendFormPage";
import { useKelvForFee } from "../../wallet/useKelvForFee";
import { useAutoConsolidatedIdentifiers } from "../autoConsolidated";
import {
  estimateUtxoSplit,
  leastSplitValue,
  readSplitTarget,
  UTXO_SPLIT_MAX_TARGET,
  UTXO_SPLIT_MIN_TARGET,
  utxoSplitPiecesPerRound,
  validateUtxoSplit,
  type UtxoSplitProblem,
} from "../split/splitPlan";
import { useUtxoSplitJobStore } from "../split/useUtxoSplitJobStore";
import { SplitAssetList } from "./SplitAssetList";
import { useSplitOptions, type UtxoSplitOption } from "./useSplitOptions";

type Props = {
  account: DAZAccount;
  selectedId: string | undefined;
  onSelect: (identifier: string) => void;
};

/** What is to be split, into how many outputs, and of what value each. */
export function SplitForm({ account, selectedId, onSelect }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { selected, ...assets } = useSplitOptions(account, selectedId);
  const merged = useAutoConsolidatedIdentifiers();
  const [target, setTarget] = useState("");
  const [value, setValue] = useState("");
  const order = useSplitOrder(account, selected, { target, value });
  const { askForLastWord, drawer, verificationModal } = useConfirmRoad(order.start);
  const isMerged = selected !== undefined && merged.includes(selected.identifier);
  const canStart = order.isWhole && !isMerged;
  const strong = { color: colorScheme.lightestGray };

  const select = (identifier: string) => {
    if (identifier === selectedId) return;
    onSelect(identifier);
    setTarget("");
    setValue("");
  };

  return (
    <SendFormPage canSend={canStart} onSend={askForLastWord} caption={t("common:continue")}>
      <Text variant="body">{t("utxoSplitting.explanation")}</Text>
      <View>
        <Text role="heading" style={[fieldStyle.label, fieldStyle.above, strong]}>
          {t("utxoSplitting.selectNvt")}
        </Text>
        <SplitAssetList {...assets} selectedIdentifier={selected?.identifier} onSelect={select} />
      </View>
      {isMerged && <MergedNotice />}
      {selected && !isMerged && (
        <>
          <View>
            <Text style={[fieldStyle.label, fieldStyle.above, strong]}>
              {t("utxoSplitting.targetCount")}
            </Text>
            <AmountField
              aria-label={t("utxoSplitting.targetCount")}
              precision={0}
              maxLength={2}
              placeholder={t("utxoSplitting.targetCountPlaceholder", {
                min: UTXO_SPLIT_MIN_TARGET,
                max: UTXO_SPLIT_MAX_TARGET,
              })}
              value={target}
              onChangeText={setTarget}
            />
            {selected.totalNumOfUTXO !== undefined && (
              <Text style={fieldStyle.message}>
                {t("utxoSplitting.currentCount", { count: selected.totalNumOfUTXO })}
              </Text>
            )}
            {order.plan && <Text style={fieldStyle.message}>{order.plan}</Text>}
          </View>
          <View>
            <Text style={[fieldStyle.label, fieldStyle.above, strong]}>
              {t("utxoSplitting.unitValue", { symbol: selected.symbol })}
            </Text>
            <AmountField
              aria-label={t("utxoSplitting.unitValue", { symbol: selected.symbol })}
              precision={decimalsFromUnitScale(selected.unitScale) ?? 0}
              placeholder="0"
              value={value}
              onChangeText={setValue}
            />
            {order.suggestion && order.suggestion !== value && (
              <Pressable
                role="button"
                onPress={() => setValue(order.suggestion ?? "")}
                style={({ pressed }) => [styles.suggestion, pressed && styles.pressed]}
              >
                <Text style={[fieldStyle.label, { color: colorScheme.lightBlue }]}>
                  {t("utxoSplitting.suggestedValue", {
                    value: order.format(order.suggestion),
                    symbol: selected.symbol,
                  })}
                </Text>
              </Pressable>
            )}
            {order.problem && <FieldMessage>{order.problem}</FieldMessage>}
          </View>
          {order.feeProblem && <BalanceNotice tone="error" message={order.feeProblem} />}
        </>
      )}
      <ConfirmTransactionDrawer
        {...drawer}
        confirmDisabled={!canStart}
        note={t("utxoSplitting.feeNote")}
      >
        <SummaryRow label={t("utxoSplitting.asset")} value={selected?.symbol} />
        <SummaryRow label={t("utxoSplitting.targetCount")} value={target} />
        <SummaryRow
          label={t("utxoSplitting.unitValue", { symbol: selected?.symbol })}
          value={order.format(value)}
        />
        {order.plan && <SummaryRow label={t("utxoSplitting.transactions")} value={order.plan} />}
        <SummaryRow label={t("txSummary.networkFee")} value={order.feeTotal} />
      </ConfirmTransactionDrawer>
      {verificationModal}
    </SendFormPage>
  );
}

/** Merging would undo the split. */
function MergedNotice() {
  const { t } = useTranslation("wallet");
  const isUsersChoice = useAppSettingsStore((state) => state.usePreviewData);
  const openConsolidation = useWayTo("utxoConsolidation");
  const text = isUsersChoice
    ? "utxoSplitting.autoConsolidationOn"
    : "utxoSplitting.autoConsolidationLocked";
  return (
    <>
      <BalanceNotice tone="warning" message={t(text)} />
      {isUsersChoice && openConsolidation && (
        <OutlinedButton onPress={() => openConsolidation()}>
          {t("utxoSplitting.openConsolidation")}
        </OutlinedButton>
      )}
    </>
  );
}

const canBeSplit = ({ shortAddress = "" }: DAZAccount, { asset }: UtxoSplitOption): boolean =>
  asset === "kelv" || isDAZPseudonymAddress(shortAddress) || isDAZPseudonymCTAddress(shortAddress);

/** What is typed, judged and put into words. */
function useSplitOrder(
  account: DAZAccount,
  option: UtxoSplitOption | undefined,
  { target, value }: { target: string; value: string },
) {
  const { t } = useTranslation("wallet");
  const { shortAddress = "" } = account;
  const { asset = "nvt", symbol = "", unitScale = 1, totalNumOfUTXO: startCount } = option ?? {};
  // The remote configuration may arrive after the screen.
  const fee = useServerConfigStore(() => getDefaultGasFee(account));
  const feeSubUnit = toSubUnits(fee);
  const kelv = useKelvForFee(fee);

  const piecesPerRound = utxoSplitPiecesPerRound(asset, isDAZFullPrivacyAddress(shortAddress));
  const targetCount = readSplitTarget(target, startCount);
  const hasTarget = typeof targetCount === "number" && startCount !== undefined;
  const pace = useGetSummary(hasTarget).data?.payload.avgBlockTimeLast1k;
  const estimate = hasTarget
    ? estimateUtxoSplit(startCount, targetCount, pace, piecesPerRound)
    : undefined;
  const rounds = estimate?.rounds ?? 0;
  const feeInAsset = asset === "kelv" ? feeSubUnit : "0";
  const least = leastSplitValue(asset);
  const { error, suggestedValueSubUnit, order } = validateUtxoSplit({
    targetCount: target,
    unitValue: value,
    unitScale,
    spendableSubUnit: option?.txMaxSpendable,
    currentUtxoCount: startCount,
    minValueSubUnit: least,
    piecesPerRound,
    feePerRoundSubUnit: feeInAsset,
  });

  const digits = decimalsFromUnitScale(unitScale) ?? 0;
  const format = (amount: DecimalInput) => amountFormatted(amount, digits, "floor");
  const inUnits = (subUnits: DecimalInput) => format(tokenAmount(subUnits, unitScale));

  const problemText = (problem: UtxoSplitProblem): string | undefined => {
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
        return t("utxoSplitting.errors.valueBelowMin", { min: inUnits(least), symbol });
      case "exceedsBalance": {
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

  const isWhole =
    option !== undefined &&
    order !== undefined &&
    startCount !== undefined &&
    !kelv.shortfall &&
    canBeSplit(account, option);

  return {
    isWhole,
    problem: error && problemText(error),
    feeProblem: kelv.shortfall && kelv.problem && t(kelv.problem),
    /** As it would be typed. */
    suggestion: suggestedValueSubUnit && tokenAmount(suggestedValueSubUnit, unitScale).toFixed(),
    format,
    plan: estimate && rounds > 0 ? t("utxoSplitting.plan", estimate) : undefined,
    feeTotal: t("utxoSplitting.feeTotal", {
      total: formatNumber(bn(fee).times(Math.max(1, rounds))),
      rounds,
      fee: formatNumber(fee),
    }),
    start: () => {
      if (!isWhole) return;
      const { identifier } = option;
      const { splitTargetCount, minChangeValueSubUnit } = order;
      console.log("[UTXO split] job start", {
        identifier,
        startCount,
        targetCount: splitTargetCount,
        minChangeValueSubUnit,
      });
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

const styles = StyleSheet.create({
  suggestion: { minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
