import { useRef, type RefObject } from "react";
import { StyleSheet, type ScrollView, type View } from "react-native";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { AppColors } from "@/base/theme/palette";
import { NvtSpendWaitNotice } from "@/chain/tokens/form/NvtSpendWaitNotice";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { useTranslation } from "@/i18n/useTranslation";
import { cleanAmount } from "@/send/form/typedAmount";
import { Button } from "@/ui/buttons/Button";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { TextField } from "@/ui/fields/TextField";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { AddedNetworkNotice } from "@/user/accounts/AddedNetworkNotice";
import { useIsOnAddedNetwork } from "@/user/accounts/useUserStore";
import { FormRow } from "../components/FormRow";
import { scrollToRow } from "../components/scrollToRow";
import { Hint, Section } from "../components/Section";
import { TYPED_DECIMALS } from "../components/typedDecimals";
import type { ApplicationAmounts } from "./applicationAmounts";
import { APPLY_NOTICES, type CardApplicationStatus } from "./cardApplicationStatus";

type Props = {
  applying: boolean;
  amounts: ApplicationAmounts;
  status: CardApplicationStatus & { txid?: string };
  depositInput: string;
  walletTovi: NvtItem | undefined;
  onDepositChange: (text: string) => void;
  scrollRef: RefObject<ScrollView | null>;
  onApply: () => void;
};

/** Where the user applies for a new card, and then sees the status of its deposit. */
export function BrelApplyPanel({ status, applying, onApply, ...form }: Props) {
  const { t } = useTranslation("card");
  const { mayApply, notice, txid } = status;
  const isOnAddedNetwork = useIsOnAddedNetwork();
  if (!notice) {
    return mayApply ? (
      <ApplyForm applying={applying} onApply={onApply} {...form} />
    ) : (
      <LoadingIndicator size="large" color={AppColors.primary} style={styles.waiting} />
    );
  }
  const [title, text] = APPLY_NOTICES[notice];
  return (
    <Section title={t(title)}>
      <Text variant="body">{t(text)}</Text>
      {notice === "unclear" && (
        <Text selectable variant="mono" style={styles.id}>
          {txid}
        </Text>
      )}
      {mayApply && (
        <>
          <Hint>{t("apply.refundHint")}</Hint>
          <AddedNetworkNotice text="own:addedNetwork.card" />
          <Button disabled={isOnAddedNetwork} loading={applying} onPress={onApply}>
            {t("apply.continueFunding")}
          </Button>
        </>
      )}
    </Section>
  );
}

function ApplyForm({
  applying,
  amounts,
  depositInput,
  walletTovi,
  onDepositChange,
  scrollRef,
  onApply,
}: Omit<Props, "status">) {
  const { t } = useTranslation("card");
  const field = useRef<View>(null);
  const { toviSymbol: symbol, depositMinTovi, depositError, asksDeposit } = amounts;
  const rows = [
    ["apply.depositLabel", amounts.pendingDepositTovi],
    ["apply.feeLabel", amounts.pendingFeeTovi],
  ] as const;
  const hasBreakdown = !amounts.hideBreakdown && rows.some(([, amount]) => amount);
  const total = amounts.pendingTotalTovi ?? amounts.pendingRequiredTovi;
  const isOnAddedNetwork = useIsOnAddedNetwork();
  return (
    <Section title={t("cards.applyNew")}>
      <Text variant="body">{t("apply.panelBody")}</Text>
      {asksDeposit && (
        <>
          <SummaryRow
            label={t("wallet:nvt.balance")}
            value={`${amounts.spendableTovi ?? "-"} ${symbol}`}
          />
          <NvtSpendWaitNotice nvt={walletTovi} formatAmount={formatBalanceDisplay} />
          <FormRow
            ref={field}
            label={t("apply.depositLabel")}
            problem={depositError && t(depositError, { amount: depositMinTovi, symbol })}
          >
            <TextField
              value={depositInput}
              onChangeText={(text) =>
                onDepositChange(cleanAmount(text, TYPED_DECIMALS, depositInput))
              }
              onFocus={() => scrollToRow(scrollRef.current, field.current)}
              aria-label={t("apply.depositLabel")}
              keyboardType="decimal-pad"
            />
          </FormRow>
          <Hint>{t("apply.depositMinHint", { amount: depositMinTovi, symbol })}</Hint>
        </>
      )}
      {hasBreakdown && (
        <>
          {rows.map(
            ([label, amount]) =>
              amount && <SummaryRow key={label} label={t(label)} value={`${amount} ${symbol}`} />,
          )}
          {total && (
            <SummaryRow emphasized label={t("apply.totalLabel")} value={`${total} ${symbol}`} />
          )}
        </>
      )}
      <AddedNetworkNotice text="own:addedNetwork.card" />
      {!amounts.hasPrice && <Hint>{t("apply.freeNote")}</Hint>}
      <Button
        disabled={
          depositError !== undefined ||
          amounts.applyBlocked ||
          (amounts.requiresPayment && isOnAddedNetwork)
        }
        loading={applying}
        onPress={onApply}
      >
        {t("cards.apply")}
      </Button>
    </Section>
  );
}

const styles = StyleSheet.create({
  id: { overflowWrap: "anywhere" } as object,
  waiting: { padding: 24 },
});
