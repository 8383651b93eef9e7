import { useState } from "react";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryDualHero } from "@/ui/summary/SummaryDualHero";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Section, Sections } from "../Section";

const ADDRESS = "kel012061f8c3b7d9ae04425566778899aabbccddeeff00112233";

export function Summary() {
  const { t } = useTranslation("wallet");
  const [isOpen, setIsOpen] = useState(false);
  const [confirmed, setConfirmed] = useState(0);
  const rows = [
    <SummaryRow
      key="recipient"
      label={t("txSummary.recipient")}
      value="kel012061f8c...00112233"
      mono
      copyValue={ADDRESS}
    />,
    <SummaryRow key="type" label={t("txSummary.addressType")} value="Pseudonym" badge />,
    <SummaryRow
      key="fee"
      label={t("txSummary.networkFee")}
      value="0.02 KELV"
      subValue={t("txSummary.feeMayVary")}
    />,
    <SummaryRow key="total" label={t("txSummary.totalDebited")} value="1,250.52 KELV" emphasized />,
  ];
  return (
    <Sections>
      <Section title="SummaryHero">
        <SummaryHero
          directionLabel={t("txSummary.youSend")}
          amount="1,250.50"
          unit="KELV"
          iconSymbol="KELV"
        />
        <SummaryHero
          directionLabel={t("txSummary.youReceive")}
          amount="98,765,432.12345678"
          unit="CVXVEXA"
          iconSymbol="CVXVEXA"
          receive
        />
      </Section>
      <Section title="SummaryCard, SummaryRow">
        <SummaryCard label={t("txSummary.details")}>
          {rows}
          <SummaryRow label={t("txSummary.serviceFee")} value="2.00 USDT" struck />
          <SummaryRow
            label={t("txSummary.youReceiveEstimated")}
            value="1,248.20 DOLV"
            valueColor={AppColors.successText}
          />
        </SummaryCard>
      </Section>
      <Section title="SummaryDualHero">
        <SummaryDualHero
          top={{
            label: t("txSummary.youPay"),
            amount: "500.00",
            unit: "USDT",
            iconSymbol: "USDT",
            chain: "tron",
            showChainBadge: true,
          }}
          bottom={{
            label: t("txSummary.youReceive"),
            amount: "498.75",
            unit: "DOLV",
            receive: true,
            iconSymbol: "DOLV",
          }}
        />
      </Section>
      <Section title={`ConfirmTransactionDrawer, confirmed ${confirmed} times`}>
        <Button onPress={() => setIsOpen(true)}>Send 1,250.50 KELV</Button>
      </Section>
      <ConfirmTransactionDrawer
        visible={isOpen}
        note={t("txSummary.irreversibleNote")}
        onClose={() => setIsOpen(false)}
        onConfirm={() => setConfirmed((times) => times + 1)}
      >
        {rows}
      </ConfirmTransactionDrawer>
    </Sections>
  );
}
