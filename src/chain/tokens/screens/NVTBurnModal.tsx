/*
 * Supplies the burn form and its rules to the shared issuer dialog, which calls back only after
 * the confirmation and the passcode. The field keeps the text as typed, and each render derives
 * the sub-units that are checked against the balance and sent. Both outcomes close the dialog
 * before they are reported.
 */
import { useState } from "react";
import { View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { toSubUnits } from "@/base/amounts/kelv";
import { useTranslation } from "@/i18n/useTranslation";
import { AmountField } from "@/send/form/AmountField";
import { withoutTrailingPoint } from "@/send/form/typedAmount";
import { fieldStyle } from "@/ui/fields/formStyle";
import { Text } from "@/ui/text/Text";
import { GAS_FEE_DEFAULT } from "../../payment/feeRules";
import { useKelvFeeCheck } from "../../payment/useKelvFeeCheck";
import {
  isWholeTokenAmount,
  nvtAmountInputDecimals,
  tokenAmount,
  tokenSubUnits,
} from "../tokenAmount";
import type { NvtItem } from "../tokenClient";
import { useNVTBurn } from "../tokenSequences";
import { IssuerDialog } from "./IssuerDialog";
import { useIssuerResult } from "./useIssuerResult";

type Props = { visible: boolean; onClose: () => void; nvtItem: NvtItem };

/** Permanently destroys some of the account's tokens. */
export function NVTBurnModal({ visible, onClose, nvtItem }: Props) {
  const { t } = useTranslation("wallet");
  // A missing balance counts as 0, so no amount above 0 can be confirmed.
  const { identifier, symbol = "", unitScale, availableBalance = "0" } = nvtItem;
  const [amount, setAmount] = useState("");
  // Only for the texts that the user reads. The transaction's amount is computed from `amount`
  // itself.
  const typed = withoutTrailingPoint(amount);
  const fee = useKelvFeeCheck(GAS_FEE_DEFAULT);
  const result = useIssuerResult("wallet:nvt.burnFailed");
  const burn = useNVTBurn({
    // Clearing the field doesn't change this callback's `typed`, so the result still shows the
    // amount that was burned.
    onSuccess: (sent) => {
      onClose();
      setAmount("");
      result.succeed(sent, { operation: "burn", amount: typed, recipient: "", nvtSymbol: symbol });
    },
    // Keeps the typed amount, unlike success and cancelling, so the user needn't enter it again.
    onError: (error, isOutcomeUnknown) => {
      onClose();
      result.fail(error, isOutcomeUnknown);
    },
  });

  const subUnits = tokenSubUnits(amount, unitScale);
  // In the token's units, like the typed text, while `subUnits` and `availableBalance` are
  // compared in sub-units.
  const maxAmount = tokenAmount(availableBalance, unitScale);
  // Also used for the balance below the field, which is rounded down so that it doesn't promise
  // more than there is.
  const decimals = nvtAmountInputDecimals(unitScale);
  const title = `${t("nvt.burn")} ${symbol}`;
  const label = `${t("nvt.amount")} (${symbol})`;
  return (
    <IssuerDialog
      visible={visible}
      title={title}
      problem={fee.problem}
      canConfirm={
        fee.canPay && isWholeTokenAmount(amount, unitScale) && bn(subUnits).lte(availableBalance)
      }
      isRunning={burn.isLoading}
      question={{
        title: t("nvt.burn"),
        message: `${t("nvt.amount")}: ${typed} ${symbol}\n${t("nvt.burnConfirmMessage")}`,
        destructive: true,
      }}
      onCancel={() => {
        // `IssuerDialog` ignores cancelling while a burn is running, so this resets only a burn
        // that isn't in progress.
        burn.reset();
        setAmount("");
        onClose();
      }}
      onConfirmed={() =>
        burn.trigger({ identifier, amount: subUnits, fee: toSubUnits(GAS_FEE_DEFAULT) })
      }
    >
      <View>
        <Text style={[fieldStyle.label, fieldStyle.above]}>{label}</Text>
        <AmountField
          aria-label={label}
          placeholder="0"
          editable={!burn.isLoading}
          value={amount}
          onChangeText={setAmount}
          precision={decimals}
          isShowButtonMaxAmount
          maxAmount={maxAmount}
        />
        <Text variant="caption" style={fieldStyle.message}>
          {t("nvt.spendableBalance")}: {amountFormatted(maxAmount, decimals, "floor")} {symbol}
        </Text>
      </View>
    </IssuerDialog>
  );
}
