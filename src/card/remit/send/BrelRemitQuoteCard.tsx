/*
 * Shows a quote before payment: what the receiver gets, the payee and the rate if there are any,
 * the fee, the total and a button that calls back to the caller. The price rows are a separate
 * component, which the transfer card uses too, so both places show the fee and the total in the
 * same way. Apart from adding the two parts of the fee, the amounts come straight from the quote.
 */
import type { Ref } from "react";
import { StyleSheet, type View } from "react-native";
import { formatNumber } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import type { BrelRemitQuoteRecord } from "../../client/remitCalls";
import { Hint, Section } from "../../components/Section";
import { remitTime } from "../access/remitTime";
import { rateText } from "./rateText";
import { remitTotalFee } from "./remitAmounts";

type Props = {
  quote: BrelRemitQuoteRecord;
  symbol: string;
  busy: boolean;
  /** The payee, if one is chosen. */
  recipient?: string;
  onContinue: () => void;
  ref?: Ref<View>;
};

/** The quote, with a button to continue to the payment. */
export function BrelRemitQuoteCard({ quote, symbol, busy, recipient, onContinue, ref }: Props) {
  const { t } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  // Undefined if the quote has no usable rate or a rate of 1, and then the row is left out.
  const rate = rateText(t, quote);
  // The button names what the user pays, in the symbol's unit, not what the receiver gets in the
  // payout currency.
  const total = formatNumber(quote.total_tovi);
  return (
    <Section ref={ref} title={t("send.quoteTitle")}>
      <Text variant="caption">{t("send.receiverGets")}</Text>
      <Text style={[styles.amount, { color: colorScheme.lightestGray }]}>
        {`${formatNumber(quote.receiver_gets)} ${quote.payout_currency ?? ""}`}
      </Text>
      {recipient && <SummaryRow label={t("send.payee")} value={recipient} />}
      {rate && <SummaryRow label={t("send.rate")} value={rate} />}
      <PriceRows quote={quote} symbol={symbol} />
      <Hint>{t("send.quotedAt", { time: remitTime(quote.quoted_at), symbol })}</Hint>
      <Button loading={busy} onPress={onContinue}>
        {t("send.continue", { amount: total, symbol })}
      </Button>
    </Section>
  );
}

/**
 * Needs only the quote and the symbol, so it can be used where there is no payee or button.
 */
export function PriceRows({ quote, symbol }: Pick<Props, "quote" | "symbol">) {
  const { t } = useTranslation("remit");
  // Both parts are added as amounts, so percent_fee_tovi isn't treated as a percentage: 1.5 and
  // 0.25 give 1.75. The total below is taken from the quote, not derived from this sum.
  const fee = formatNumber(remitTotalFee(quote.flat_fee_tovi, quote.percent_fee_tovi));
  return (
    <>
      <SummaryRow label={t("send.fee")} value={`${fee} ${symbol}`} />
      <SummaryRow
        emphasized
        label={t("send.totalDeducted")}
        value={`${formatNumber(quote.total_tovi)} ${symbol}`}
      />
    </>
  );
}

const styles = StyleSheet.create({
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 26, lineHeight: 34 },
});
