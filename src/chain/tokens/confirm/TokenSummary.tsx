/*
 * Shows a token payment for confirmation and leaves the paying to `useTokenSend`. That hook
 * supplies the formatted texts, the last refusal and the state of the attempt, while the optional
 * errand adds its own problem and checking state. The pay action runs `road.send`, which asks the
 * errand's check before it triggers the transfer. The fee and total rows are built once and used
 * both in the details card and in the last word, so the two places can't show different figures.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useTranslation } from "@/i18n/useTranslation";
import {
  NetworkRow,
  PayerRow,
  PaymentSummaryPage,
  RecipientCard,
} from "@/send/summary/PaymentSummaryPage";
import { Button } from "@/ui/buttons/Button";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import type { DAZAccount } from "@/user/accounts/account";
import type { PaymentErrand } from "./paymentErrand";
import type { NvtSendSummaryParams, TokenFee } from "./tokenPaymentParams";
import { useTokenSend } from "./useTokenSend";

type Props = {
  payment: NvtSendSummaryParams;
  account: DAZAccount;
  fee: TokenFee;
  /** Above the fee: lets the user choose in what it is paid. */
  feeChoice?: ReactNode;
  errand?: PaymentErrand;
};

/**
 * Defined outside the component so that a payment without an errand gets the same object on each
 * render.
 */
const PLAIN: PaymentErrand = {};

/** The last look at a payment in tokens, and the place from which it is made. */
export function TokenSummary({ payment, account, fee, feeChoice, errand = PLAIN }: Props) {
  const { t } = useTranslation("wallet");
  const { identifier, symbol, recipient, recipientNickname, returnTo } = payment;
  const road = useTokenSend(payment, account, fee, errand);
  const { texts, refusal } = road;
  const { isChecking = false } = errand;
  // The errand's own problem takes precedence; a refusal from the last check shows only when the
  // errand reports none.
  const problem = errand.problem ?? refusal;

  const feeRow = (
    <SummaryRow
      label={t(returnTo === "card" ? "card:topup.gasFee" : "txSummary.networkFee")}
      value={texts.fee}
    />
  );
  const totalRow = (
    <SummaryRow
      emphasized
      label={t("txSummary.totalDebited")}
      value={texts.total}
      subValue={texts.totalInKelv}
    />
  );
  // A refusal doesn't disable paying: `canContinue` looks only at the started state and
  // `errand.problem`, and sending again repeats the check. The retry button runs that check alone,
  // without paying. While `isChecking` is set, the notice stays hidden, even if a problem is
  // known.
  return (
    <PaymentSummaryPage
      onPay={road.send}
      canContinue={!road.isStarted && !errand.problem}
      isChecking={isChecking}
      mayContinue={async () => {
        // Tells the errand to hold still what the user has read. The answer is true in each case,
        // because blocking is left to `canContinue`.
        errand.onContinue?.();
        return true;
      }}
      notice={
        !!problem &&
        !isChecking && (
          <View style={styles.notice}>
            <BalanceNotice tone="error" message={problem} />
            {(refusal || errand.canRecheck) && (
              <Button color="ghost" onPress={road.recheck}>
                {t("common:retry")}
              </Button>
            )}
          </View>
        )
      }
      lastWord={
        <>
          <SummaryRow label={t("transactionSummary.send")} value={`${texts.amount} ${symbol}`} />
          <SummaryRow
            mono
            label={t("transactionSummary.to")}
            value={truncateWalletAddress(recipient)}
            subValue={recipientNickname}
          />
          {feeRow}
          {totalRow}
        </>
      }
    >
      <SummaryHero
        directionLabel={t("txSummary.youSend")}
        amount={texts.amount}
        unit={symbol}
        iconSymbol={symbol}
        nvtIdentifier={identifier}
      />
      <RecipientCard address={recipient} nickname={recipientNickname} />
      <SummaryCard label={t("txSummary.details")}>
        <PayerRow account={account} />
        <NetworkRow account={account} />
        {feeChoice}
        {feeRow}
        {totalRow}
      </SummaryCard>
    </PaymentSummaryPage>
  );
}

const styles = StyleSheet.create({ notice: { gap: 4 } });
