/*
 * Collects what a transfer needs, namely a corridor, an optional payee and an amount, and shows
 * the price below. The caller holds these values, gets changes through callbacks and supplies the
 * pricing state. The card itself loads just the payees, and a failure there leaves the other
 * inputs in place. The amount panel shows problems, the corridor's limits and then the quote, its
 * error or a loading indicator.
 */
import type { Ref } from "react";
import { StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import { useLastFailure } from "@/base/query/useLastFailure";
import { useTranslation } from "@/i18n/useTranslation";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { Text } from "@/ui/text/Text";
import type { BrelRemitCorridorRecord } from "../../client/remitCalls";
import { BrelSearchSelectField } from "../../fields/BrelSelectFields";
import { FormRow } from "../../components/FormRow";
import { Hint, Section } from "../../components/Section";
import { remitQueries, useRemitQuery } from "../access/remitQueries";
import { remitErrorText, remitFailureText } from "../form/remitMessage";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { ErrorWithRetry } from "../components/RemitQueryBoundary";
import { PriceRows } from "./BrelRemitQuoteCard";
import { beneficiaryLabel, corridorOptionLabel } from "./corridorLabels";
import { typedRemitAmount } from "./remitAmounts";
import { corridorKey } from "./sendFormFields";
import type { RemitQuote } from "./useRemitQuote";

type Props = {
  corridors: readonly BrelRemitCorridorRecord[];
  /**
   * While this is undefined, the select field gets an empty value and the amount has no currency.
   */
  corridor: BrelRemitCorridorRecord | undefined;
  /**
   * Receives the text from corridorKey, not the record, so the caller has to find the corridor
   * that belongs to it.
   */
  onChooseCorridor: (key: string) => void;
  /**
   * An empty string means that no payee is chosen, which matches the first option in the list.
   */
  payeeId: string;
  onChoosePayee: (id: string) => void;
  amount: string;
  amountRef: Ref<View>;
  /**
   * Receives the text after typedRemitAmount, not the raw input: typing a comma after "12" arrives
   * as "12.".
   */
  onType: (amount: string) => void;
  onLeaveAmount: () => void;
  pricing: RemitQuote;
  symbol: string;
};

/** The destination, the payee, the amount, and the price. */
export function TransferCard(props: Props) {
  const { t } = useTranslation("remit");
  const { corridors, corridor, payeeId } = props;
  // While the payees load, or if they can't be loaded, the list still offers the entry for no
  // payee.
  const payees = useRemitQuery(remitQueries.payees);
  const payeesFailure = useLastFailure(payees.error);
  return (
    <Section>
      <FormRow label={t("send.corridor")}>
        <BrelSearchSelectField
          title={t("send.corridorTitle")}
          placeholder={t("send.corridorPlaceholder")}
          value={corridor ? corridorKey(corridor) : ""}
          options={corridors.map((one) => ({
            value: corridorKey(one),
            label: corridorOptionLabel(one, corridors),
          }))}
          onChange={props.onChooseCorridor}
        />
      </FormRow>
      <FormRow label={t("send.payee")}>
        <BrelSearchSelectField
          title={t("send.payee")}
          placeholder={t("send.noPayee")}
          value={payeeId}
          options={[
            { value: "", label: t("send.noPayee") },
            ...(payees.data?.items ?? []).map((payee) => ({
              value: payee.id,
              label: beneficiaryLabel(payee, t("payees.unnamed")),
            })),
          ]}
          onChange={props.onChoosePayee}
        />
      </FormRow>
      {hasLoadFailed(payees) && payeesFailure !== undefined && (
        <ErrorWithRetry
          text={remitFailureText(t, payeesFailure)}
          isBusy={payees.isFetching}
          onRetry={() => void payees.refetch()}
        />
      )}
      <AmountPanel {...props} />
    </Section>
  );
}

function AmountPanel({
  corridor,
  amount,
  amountRef,
  onType,
  onLeaveAmount,
  pricing,
  symbol,
}: Props) {
  const { t } = useTranslation("remit");
  // A problem belongs to the typed amount and marks its row as wrong, while totalProblem appears
  // below the row without marking it. If isPriced is set, a quote takes precedence over an error
  // of the query, and the loading indicator appears only when there is neither.
  const { problem, totalProblem, isPriced, quote, query } = pricing;
  // Without a destination there's no currency, so the label's empty parentheses are removed.
  const currency = corridor?.payout_currency ?? "";
  // The pattern also covers the full-width parentheses of East Asian texts, and takes the space
  // before them along: "Amount ()" becomes "Amount", while "Amount (USD)" stays.
  const label = t("send.amountLabel", { currency }).replace(/\s*[(（][)）]/, "");
  return (
    <>
      <FormRow
        label={label}
        ref={amountRef}
        isWrong={problem !== undefined}
        problem={problem && remitErrorText(t, problem)}
      >
        <View>
          <TextField
            value={amount}
            onChangeText={(text) => onType(typedRemitAmount(text, amount))}
            onBlur={onLeaveAmount}
            aria-label={label}
            keyboardType="decimal-pad"
            placeholder="0"
            style={styles.amount}
          />
          <Text style={styles.currency}>{currency}</Text>
        </View>
      </FormRow>
      {totalProblem && <FieldMessage>{remitErrorText(t, totalProblem)}</FieldMessage>}
      {corridor && <Limits corridor={corridor} />}
      {isPriced &&
        (quote ? (
          <View>
            <PriceRows quote={quote} symbol={symbol} />
          </View>
        ) : query.isError ? (
          <BrelRemitBanner>{remitFailureText(t, query.error)}</BrelRemitBanner>
        ) : (
          <LoadingIndicator />
        ))}
    </>
  );
}

function Limits({ corridor }: { corridor: BrelRemitCorridorRecord }) {
  const { t } = useTranslation("remit");
  const { payout_currency: currency, min_quota: least, max_quota: most } = corridor;
  // A limit that isn't above 0 means that there is no limit. The validation of the receiver's
  // amount follows the same rule, so the hint and the errors agree.
  const [hasMin, hasMax] = [bn(least).gt(0), bn(most).gt(0)];
  if (!hasMin && !hasMax) return null;
  const key = hasMin
    ? hasMax
      ? "send.corridorLimits"
      : "send.corridorLimitsMin"
    : "send.corridorLimitsMax";
  // Both limits are passed whichever key is chosen. A minimum of "50" with a maximum of "0"
  // selects send.corridorLimitsMin.
  return <Hint>{t(key, { min: formatNumber(least), max: formatNumber(most), currency })}</Hint>;
}

/**
 * The currency lies on top of the input's right end. The padding keeps long amounts from running
 * under it, and without pointerEvents "none" it would catch taps meant for the input.
 */
const styles = StyleSheet.create({
  amount: { paddingRight: 64 },
  currency: {
    position: "absolute",
    right: 12,
    top: 12,
    fontFamily: "Manrope_600",
    lineHeight: 20,
    pointerEvents: "none",
  },
});
