import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Switch } from "@/ui/fields/Switch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { Text } from "@/ui/text/Text";
import { AddressValue } from "../form/AddressValue";
import { InfoCard, InfoRow } from "../form/InfoCard";
import { relayFeeOf } from "./formTexts";
import type { SwapFormState } from "./swapFormState";

/** The swap's fees, how the network fee is paid, and the sender and recipient. */
export function SwapDetails({ form }: { form: SwapFormState }) {
  const { t } = useTranslation("trade");
  const { isThorchain, isQuoteLoading, gaslessTokenSymbol: token } = form;
  const isBuy = form.direction === "buy_nvt";
  const gasText = form.useNvtGas
    ? form.nvtGasFeeText
    : form.isGaslessSelected
      ? form.usdtGasFeeText
      : form.gasFeeText;
  const own = <AddressValue address={form.kelvShortAddress} accountName={form.accountName} />;
  const counterparty = <AddressValue address={form.counterpartyAddress} />;
  const usdtGasTitle = t("form.usdtGas.title", { token });
  return (
    <InfoCard>
      <FeeRow form={form} />
      {isThorchain && (form.minimumOutDisplay || isQuoteLoading) && (
        <InfoRow label={t("form.atLeast")} value={form.minimumOutDisplay}>
          {isQuoteLoading ? <LoadingIndicator /> : undefined}
        </InfoRow>
      )}
      <InfoRow label={t("otherAssets:swap.gasFee")} value={gasText ?? "—"}>
        {form.isGasFeeLoading ? <LoadingIndicator /> : undefined}
      </InfoRow>
      {form.nvtGasEligible && (
        <InfoRow
          centered
          label={t("otherAssets:swap.nvtGas.title")}
          labelSub={t("otherAssets:swap.nvtGas.description")}
        >
          <Switch
            accessibilityLabel={t("otherAssets:swap.nvtGas.title")}
            toggle={form.useNvtGas}
            setToggle={form.setUseNvtGas}
          />
        </InfoRow>
      )}
      {form.usdtGasEligible && (
        <InfoRow centered label={usdtGasTitle} labelSub={t("form.usdtGas.description", { token })}>
          <Switch
            accessibilityLabel={usdtGasTitle}
            toggle={form.isGaslessSelected}
            setToggle={(on) => form.setGasPaymentMethod(on ? "usdt" : "native")}
            disabled={form.mustUseUsdtGas}
          />
        </InfoRow>
      )}
      <InfoRow label={t("form.sender")}>{isBuy ? counterparty : own}</InfoRow>
      <InfoRow last label={t("form.recipient")}>
        {isBuy ? own : counterparty}
      </InfoRow>
    </InfoCard>
  );
}

/** When a stablecoin is swapped for the dollar token, a risk check may add to the fee. A hint explains this. */
function FeeRow({ form }: { form: SwapFormState }) {
  const { t } = useTranslation("trade");
  const { colorScheme } = useColorMode();
  const [isHintOpen, setIsHintOpen] = useState(false);
  const { isThorchain, fromSymbol: symbol } = form;
  const isBuy = form.direction === "buy_nvt";
  const hasHint = isBuy && !isThorchain;
  const fee = relayFeeOf(form);
  const isLoading = isThorchain && form.isQuoteLoading && !form.displayedFee;
  return (
    <InfoRow
      label={t("form.transactionFee")}
      labelAccessory={hasHint && <LineIcon name="info" size={14} color={colorScheme.lightBlue} />}
      onLabelPress={hasHint ? () => setIsHintOpen(!isHintOpen) : undefined}
      value={typeof fee === "string" ? fee : t(fee.key, fee.values)}
      sub={t(isBuy && isThorchain ? "form.feeIncluded" : "form.feeDeducted")}
      note={
        hasHint &&
        isHintOpen && (
          <View style={styles.hint}>
            <LineIcon name="info" size={14} color={colorScheme.lightBlue} />
            <Text style={styles.hintText}>{t("form.riskFeeHint", { symbol })}</Text>
          </View>
        )
      }
    >
      {isLoading ? <LoadingIndicator /> : undefined}
    </InfoRow>
  );
}

const styles = StyleSheet.create({
  hint: {
    flexDirection: "row",
    gap: 8,
    padding: 10,
    borderRadius: 8,
    backgroundColor: "rgba(20, 108, 255, 0.10)",
  },
  hintText: { flex: 1, fontFamily: "Manrope", fontSize: 12, lineHeight: 17 },
});
