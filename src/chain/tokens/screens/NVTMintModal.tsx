/*
 * Supplies the mint form to the shared issuer dialog, with the current account as the fixed
 * recipient. The typed amount must be valid for the token's unit scale, but has no upper bound
 * here. After the confirmation and the passcode, it's converted to sub-units and sent with a fixed
 * KELV fee. Success and failure both close the dialog and then go to the shared result handler.
 */
import { useState } from "react";
import { View } from "react-native";
import { toSubUnits } from "@/base/amounts/kelv";
import { useTranslation } from "@/i18n/useTranslation";
import { AmountField } from "@/send/form/AmountField";
import { withoutTrailingPoint } from "@/send/form/typedAmount";
import { fieldStyle } from "@/ui/fields/formStyle";
import { HighlightedAddress } from "@/ui/text/HighlightedAddress";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { GAS_FEE_DEFAULT } from "../../payment/feeRules";
import { decimalsFromUnitScale, isWholeTokenAmount, tokenSubUnits } from "../tokenAmount";
import type { NvtItem } from "../tokenClient";
import { useNVTMint } from "../tokenSequences";
import { IssuerDialog } from "./IssuerDialog";
import { useIssuerResult } from "./useIssuerResult";

type Props = { visible: boolean; onClose: () => void; nvtItem: NvtItem };

/** Mints more of a token to the issuer's own account. The node enforces the limit. */
export function NVTMintModal({ visible, onClose, nvtItem }: Props) {
  const { t } = useTranslation("wallet");
  const { identifier, symbol = "", unitScale } = nvtItem;
  // Empty without a current account, which keeps the confirm button disabled.
  const recipient = useCurrentAccount()?.shortAddress ?? "";
  const [amount, setAmount] = useState("");
  // Only for the question and the result. The minted amount is computed from `amount`.
  const typed = withoutTrailingPoint(amount);
  const result = useIssuerResult("wallet:nvt.mintFailed");
  const mint = useNVTMint({
    // `typed` was fixed when this callback was created, so the result still shows the amount after
    // the field is cleared.
    onSuccess: (sent) => {
      onClose();
      setAmount("");
      result.succeed(sent, { operation: "mint", amount: typed, recipient, nvtSymbol: symbol });
    },
    // The amount stays in the field for another attempt, whereas success and cancelling clear it.
    onError: (error, isOutcomeUnknown) => {
      onClose();
      result.fail(error, isOutcomeUnknown);
    },
  });

  const title = `${t("nvt.mint")} ${symbol}`;
  // Also the field's accessible name, so the asterisk is part of that too.
  const label = `${t("nvt.amount")} (${symbol}) *`;
  return (
    <IssuerDialog
      visible={visible}
      title={title}
      canConfirm={recipient !== "" && isWholeTokenAmount(amount, unitScale)}
      isRunning={mint.isLoading}
      question={{
        title: t("nvt.mint"),
        message: `${t("nvt.amount")}: ${typed} ${symbol}\n${t("nvt.recipient")}: ${recipient}`,
      }}
      onCancel={() => {
        // Drops the state of an earlier attempt. A running mint isn't affected, since
        // `IssuerDialog` doesn't pass on a cancel until it ends.
        mint.reset();
        setAmount("");
        onClose();
      }}
      onConfirmed={() =>
        mint.trigger({
          identifier,
          fee: toSubUnits(GAS_FEE_DEFAULT),
          recipients: [{ amount: tokenSubUnits(amount, unitScale), recipient }],
        })
      }
    >
      <View>
        <Text style={[fieldStyle.label, fieldStyle.above]}>{label}</Text>
        <AmountField
          aria-label={label}
          placeholder="0"
          editable={!mint.isLoading}
          value={amount}
          onChangeText={setAmount}
          precision={decimalsFromUnitScale(unitScale)}
        />
      </View>
      <View>
        <Text style={[fieldStyle.label, fieldStyle.above]}>{t("nvt.recipient")} *</Text>
        <HighlightedAddress
          address={recipient}
          style={{ fontFamily: "IBMPlexMono", fontSize: 13 }}
        />
      </View>
    </IssuerDialog>
  );
}
