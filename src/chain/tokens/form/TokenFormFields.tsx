/*
 * Lays out the token form from what `useTokenForm` returns, keeping no state of its own. Input
 * goes back through the form's setters, and the resulting amounts, limits and messages arrive with
 * the next render. The fee choice affects several places at once: the waiting notice, the fee
 * shown, and the note under it. Whether the payment can be sent isn't decided here; the form
 * reports that as `canSend`.
 */
import { StyleSheet, View } from "react-native";
import { getNorvaneRecipientAddressTypeKey } from "@/base/addresses/recipient";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { MAX_UTXO_PER_TX_NVT } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AddressField } from "@/send/form/AddressField";
import { AmountField } from "@/send/form/AmountField";
import { ChosenContact } from "@/send/form/ChosenContact";
import { FormSection } from "@/send/form/FormSection";
import { SendFeeSection } from "@/send/form/SendFeeSection";
import { SendFormOverviewSection } from "@/send/form/SendFormOverviewSection";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { Text } from "@/ui/text/Text";
import { tokenAmount } from "../tokenAmount";
import { GaslessFeeToggle } from "./GaslessFeeToggle";
import { NvtSpendWaitNotice } from "./NvtSpendWaitNotice";
import type { TokenForm } from "./useTokenForm";

/** The balance, recipient, amount, and fee of a payment in tokens. */
export function TokenFormFields({ form }: { form: TokenForm }) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const { token, fee, recipient, amount, amountMessage } = form;
  // Without a symbol, labels and amounts are shown with no unit instead of "undefined".
  const { symbol = "" } = token;
  // This is the total balance, which may be more than can be spent now; the limit for the amount
  // field is `form.maxAmount`. It is rounded down for display, so the user never sees more than he
  // holds: with two decimals, 1.239 appears as 1.23.
  const balance = tokenAmount(token.totalBalance, token.unitScale);
  const addressTypeKey = getNorvaneRecipientAddressTypeKey(recipient);
  const amountLabel = t("wallet:send.amountOfToken", { symbol });
  // A saved contact replaces the address field, so its recipient can't be edited, but a problem
  // with it is still shown. The waiting notice gets the fee only when it comes out of the token
  // balance. Under the fee, a fee problem displaces the note on what the recipient gets. That note
  // shows the full amount because a token fee is added on top: for 5 tokens and a fee of 0.1, the
  // recipient gets 5 and the sender pays 5.1.
  return (
    <>
      <SendFormOverviewSection
        balanceLabel={t("wallet:nvt.balance")}
        formattedBalance={`${amountFormatted(balance, form.decimals, "floor")} ${symbol}`}
        utxoLimit={MAX_UTXO_PER_TX_NVT}
      />
      <NvtSpendWaitNotice nvt={token} feeSubUnit={fee.useGasless ? fee.fixedFee : undefined} />
      <FormSection>
        {form.addressBook ? (
          <View>
            <ChosenContact {...form.addressBook} />
            {form.recipientProblem && <FieldMessage>{t(form.recipientProblem)}</FieldMessage>}
          </View>
        ) : (
          <AddressField
            title={t("wallet:send.recipientAddress")}
            headerAccessory={addressTypeKey && t(addressTypeKey)}
            placeholder={t("wallet:nvt.recipientAddress")}
            value={recipient}
            onChangeText={form.setRecipient}
            error={form.recipientProblem}
            chainType="KELV"
          />
        )}
        <View>
          <Text style={[fieldStyle.label, fieldStyle.above, { color: colorScheme.lightestGray }]}>
            {amountLabel}
          </Text>
          <AmountField
            aria-label={amountLabel}
            placeholder={amountLabel}
            value={amount}
            onChangeText={form.setAmount}
            precision={form.decimals}
            isShowButtonMaxAmount
            maxAmount={form.maxAmount}
            hasError={!!amountMessage}
          />
          {amountMessage && <FieldMessage>{amountMessage}</FieldMessage>}
        </View>
      </FormSection>
      <SendFeeSection
        value={fee.useGasless ? `${fee.fixedFeeText} ${symbol}` : `${fee.defaultGasFee} KELV`}
        hasError={!!fee.kelvGasShortfall}
        topContent={
          fee.isGaslessVisible && (
            <GaslessFeeToggle
              symbol={symbol}
              fee={fee.fixedFeeText}
              value={fee.useGasless}
              onChange={fee.setUseGasless}
              style={styles.choice}
            />
          )
        }
        bottomContent={
          fee.feeProblem ? (
            <BalanceNotice tone="error" message={t(fee.feeProblem)} />
          ) : (
            fee.useGasless &&
            bn(amount).gt(0) && (
              <Text variant="caption">
                {t("wallet:nvt.actualReceived", { amount: bn(amount).toFixed(), symbol })}
              </Text>
            )
          )
        }
      />
    </>
  );
}

// The toggle's touch area extends into the card's padding.
const styles = StyleSheet.create({ choice: { marginVertical: -6 } });
