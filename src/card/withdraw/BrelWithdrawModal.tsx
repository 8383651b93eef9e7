import { useState } from "react";
import { View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useTranslation } from "@/i18n/useTranslation";
import { cleanAmount } from "@/send/form/typedAmount";
import { PAYMENT_SHIELD_MS } from "@/ui/layer/Shield";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { isDAZAccount } from "@/user/accounts/account";
import { AddedNetworkNotice } from "@/user/accounts/AddedNetworkNotice";
import { useCurrentAccount, useIsOnAddedNetwork } from "@/user/accounts/useUserStore";
import type { BrelCard, BrelTopupSettings } from "../client/cardSchemas";
import { brelWithdrawCard } from "../client/cardCalls";
import { refreshBrel } from "../client/cardQueries";
import { isOutcomeUnknown, withIdempotencyKey } from "../funding/idempotencyKeys";
import { FormDialog } from "../components/FormDialog";
import { FormRow } from "../components/FormRow";
import { Hint } from "../components/Section";
import { SubmitButtons } from "../components/SubmitButtons";
import { TYPED_DECIMALS } from "../components/typedDecimals";
import { BrelWalletAccountSummary } from "../topup/BrelWalletAccountSummary";
import { canReceiveTovi, withdrawalOf, withdrawErrorKey } from "./withdrawal";

type Props = {
  visible: boolean;
  card: BrelCard;
  settings: BrelTopupSettings | undefined;
  onClose: () => void;
  /** Called once the service has accepted the withdrawal. */
  onDone: () => void;
};

/** Moves money from a card back to the wallet. */
export function BrelWithdrawModal({ visible, card, settings, onClose, onDone }: Props) {
  const { t } = useTranslation("card");
  const account = useCurrentAccount();
  const [amountText, setAmountText] = useState("");
  const [isSubmitting, setIsSubmitting] = useState(false);
  const [isSubmitted, setIsSubmitted] = useState(false);
  const [error, setError] = useState<string>();

  const { currency = "", last_known_balance: balance = "-" } = card;
  const symbol = settings?.tovi_symbol ?? "TOVI";
  const withdrawal = withdrawalOf(amountText, card, settings);
  const payoutAddress = (account && isDAZAccount(account) && account.shortAddress) || "";
  const canPayOut = canReceiveTovi(payoutAddress);
  const isOnAddedNetwork = useIsOnAddedNetwork();
  const canSubmit = !isOnAddedNetwork && withdrawal.isPossible && canPayOut;
  const least = { amount: settings?.min_withdraw_usd, currency: "USD" };

  const handleSubmit = async () => {
    if (isSubmitting || !canSubmit) return;
    setIsSubmitting(true);
    setError(undefined);
    const { amount } = withdrawal;
    const request = { amount, payout_address: payoutAddress };
    try {
      await withIdempotencyKey(
        `/visa/cards/${card.id}/withdrawals`,
        request,
        (key, first) => brelWithdrawCard(card.id, first.amount, key, payoutAddress),
        { ...request, amount: bn(amount).toFixed() },
      );
      setIsSubmitted(true);
      onDone();
    } catch (failure) {
      setError(t(withdrawErrorKey(failure), least));
      // If only the response was lost, the withdrawal has gone through, and the refreshed data will show it.
      if (isOutcomeUnknown(failure)) void refreshBrel();
    }
    setIsSubmitting(false);
  };
  // The form can't be closed while it's being sent. Otherwise, the user might not learn what became of their money.
  const close = () => !isSubmitting && onClose();

  const number = <Text variant="mono">{card.masked_card_number}</Text>;
  const payee = <BrelWalletAccountSummary accountName={account?.name} />;
  if (isSubmitted) {
    return (
      <FormDialog
        visible={visible}
        title={t("withdraw.title")}
        onClose={close}
        buttons={<Button onPress={close}>{t("common:done")}</Button>}
      >
        {number}
        {payee}
        <Text variant="body">{t("withdraw.submitted")}</Text>
      </FormDialog>
    );
  }
  return (
    <FormDialog
      visible={visible}
      title={t("withdraw.title")}
      onClose={close}
      shieldMs={PAYMENT_SHIELD_MS}
      buttons={
        <SubmitButtons
          staysOpen
          disabled={!canSubmit}
          loading={isSubmitting}
          onSubmit={() => void handleSubmit()}
          onCancel={close}
        >
          {t("withdraw.submit")}
        </SubmitButtons>
      }
    >
      {number}
      <AddedNetworkNotice text="own:addedNetwork.card" />
      <View>
        {payee}
        <SummaryRow label={t("withdraw.available")} value={`${balance} ${currency}`} />
      </View>
      <FormRow label={t("withdraw.amountLabel", { currency })}>
        <TextField
          value={amountText}
          onChangeText={(text) => setAmountText(cleanAmount(text, TYPED_DECIMALS, amountText))}
          editable={!isSubmitting}
          aria-label={t("withdraw.amountLabel", { currency })}
          keyboardType="decimal-pad"
          placeholder="0.00"
        />
        {withdrawal.errors.map((key) => (
          <FieldMessage key={key}>{t(key, least)}</FieldMessage>
        ))}
        {!canPayOut && <FieldMessage>{t("withdraw.errNoPayoutAddress")}</FieldMessage>}
      </FormRow>
      {canSubmit && withdrawal.estimate !== undefined && (
        <View>
          {withdrawal.fee && (
            <SummaryRow label={t("topup.feeCharged")} value={`${withdrawal.fee} USD`} />
          )}
          <SummaryRow
            mono
            label={t("withdraw.toWallet")}
            value={truncateWalletAddress(payoutAddress)}
          />
          <SummaryRow
            emphasized
            label={t("withdraw.walletReceives")}
            value={`${withdrawal.estimate} ${symbol}`}
          />
          <Hint>{t("withdraw.note")}</Hint>
        </View>
      )}
      {error && <FieldMessage>{error}</FieldMessage>}
    </FormDialog>
  );
}
