import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AmountField } from "@/send/form/AmountField";
import { SendFormPage } from "@/send/form/SendFormPage";
import { usePaymentConfirmation } from "@/send/summary/usePaymentConfirmation";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import type { DAZAccount } from "@/user/accounts/account";
import { useAutoConsolidatedIdentifiers } from "../../payment/outputs/autoConsolidated";
import { decimalsFromUnitScale } from "../../tokens/tokenAmount";
import { UTXO_SPLIT_MAX_TARGET, UTXO_SPLIT_MIN_TARGET } from "../split/splitPlan";
import { SplitAssetList } from "./SplitAssetList";
import { useSplitOptions } from "./useSplitOptions";
import { useSplitForm } from "./useSplitForm";

type Props = {
  account: DAZAccount;
  selectedId: string | undefined;
  onSelect: (identifier: string) => void;
};

/** Asks what to split, into how many outputs, and how much each should be worth. */
export function SplitForm({ account, selectedId, onSelect }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { selected, ...assets } = useSplitOptions(account, selectedId);
  const merged = useAutoConsolidatedIdentifiers();
  const [target, setTarget] = useState("");
  const [value, setValue] = useState("");
  const form = useSplitForm(account, selected, { target, value });
  const { openConfirmation, drawer, verificationModal, isVerifying } = usePaymentConfirmation(
    form.start,
  );
  const isMerged = selected !== undefined && merged.includes(selected.identifier);
  const canStart = form.isComplete && !isMerged;
  const strong = { color: colorScheme.lightestGray };

  const select = (identifier: string) => {
    if (identifier === selectedId) return;
    onSelect(identifier);
    setTarget("");
    setValue("");
  };

  return (
    <SendFormPage
      canSend={canStart}
      onSend={openConfirmation}
      isChecking={isVerifying}
      caption={t("common:continue")}
    >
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
            {form.plan && <Text style={fieldStyle.message}>{form.plan}</Text>}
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
            {form.suggestion && form.suggestion !== value && (
              <Pressable
                role="button"
                onPress={() => setValue(form.suggestion ?? "")}
                style={({ pressed }) => [styles.suggestion, pressed && styles.pressed]}
              >
                <Text style={[fieldStyle.label, { color: colorScheme.lightBlue }]}>
                  {t("utxoSplitting.suggestedValue", {
                    value: form.format(form.suggestion),
                    symbol: selected.symbol,
                  })}
                </Text>
              </Pressable>
            )}
            {form.problem && <FieldMessage>{form.problem}</FieldMessage>}
          </View>
          {form.feeProblem && <BalanceNotice tone="error" message={form.feeProblem} />}
        </>
      )}
      <ConfirmTransactionDrawer
        {...drawer}
        confirmDisabled={!canStart}
        note={[t("utxoSplitting.feeNote"), form.ceiling].filter(Boolean).join(" ")}
      >
        <SummaryRow label={t("utxoSplitting.asset")} value={selected?.symbol} />
        <SummaryRow label={t("utxoSplitting.targetCount")} value={target} />
        <SummaryRow
          label={t("utxoSplitting.unitValue", { symbol: selected?.symbol })}
          value={form.format(value)}
        />
        {form.plan && <SummaryRow label={t("utxoSplitting.transactions")} value={form.plan} />}
        <SummaryRow label={t("txSummary.networkFee")} value={form.feeTotal} />
      </ConfirmTransactionDrawer>
      {verificationModal}
    </SendFormPage>
  );
}

/** Shown for assets that are merged automatically, which would undo a split. */
function MergedNotice() {
  const { t } = useTranslation("wallet");
  const isUsersChoice = useAppSettingsStore((state) => state.usePreviewData);
  const navigation = useNavigation();
  const text = isUsersChoice
    ? "utxoSplitting.autoConsolidationOn"
    : "utxoSplitting.autoConsolidationLocked";
  return (
    <>
      <BalanceNotice tone="warning" message={t(text)} />
      {isUsersChoice && (
        <OutlinedButton onPress={() => navigation.navigate("utxoConsolidation")}>
          {t("utxoSplitting.openConsolidation")}
        </OutlinedButton>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  suggestion: { minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
