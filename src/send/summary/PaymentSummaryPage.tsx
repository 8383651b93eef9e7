import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { getTextNetworkMode } from "@/base/config/networkModes";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { FooterMessages } from "@/ui/layout/FooterMessages";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { summaryActionStyle } from "@/ui/summary/drawerStyle";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { usePaymentConfirmation } from "./usePaymentConfirmation";

type SummaryPageProps = {
  /** Called once the user has confirmed the payment and passed whatever verification their settings require. */
  onPay: () => unknown;
  canContinue: boolean;
  /** True while the wallet checks whether the payment can go ahead. */
  isChecking?: boolean;
  /** Disables "Continue" and the sheet's "Confirm". */
  isBlocked?: boolean;
  /** Called before the confirmation sheet opens. Resolves to false to keep it closed. */
  onBeforeContinue?: () => Promise<boolean>;
  /** Called after "Confirm", before the passcode sheet. Resolves to false to stop there. */
  onBeforeConfirm?: () => Promise<boolean>;
  /** Called instead of going back one screen. */
  onBack?: () => void;
  /** Messages above the buttons, such as the reason why the payment can't go ahead. */
  notice?: ReactNode;
  /** Between the notice and the other buttons. */
  noticeButton?: ReactNode;
  /** The most important rows, repeated in the confirmation sheet. */
  confirmation: ReactNode;
  /** The summary's cards. */
  children: ReactNode;
};

/** The summary that the user checks before a payment, and the steps from there to the payment. */
export function PaymentSummaryPage({
  onPay,
  canContinue,
  isChecking,
  isBlocked = false,
  onBeforeContinue,
  onBeforeConfirm,
  onBack,
  notice,
  noticeButton,
  confirmation,
  children,
}: SummaryPageProps) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const bottomPadding = useBottomCtaPadding();
  const { openConfirmation, drawer, verificationModal, isVerifying } = usePaymentConfirmation(
    onPay,
    onBeforeConfirm,
  );
  const continueToConfirmation = async () => {
    if (!onBeforeContinue || (await onBeforeContinue())) openConfirmation();
  };

  return (
    <View style={styles.screen}>
      <ScrollView style={FADING_END} contentContainerStyle={styles.content}>
        {children}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <FooterMessages>{notice}</FooterMessages>
        <View style={styles.actions}>
          {noticeButton}
          <View style={styles.buttons}>
            <Button
              color="ghost"
              style={summaryActionStyle.button}
              onPress={onBack ?? (() => navigation.goBack())}
            >
              {t("back")}
            </Button>
            <Button
              disabled={!canContinue || isBlocked}
              loading={isChecking || isVerifying}
              style={summaryActionStyle.button}
              onPress={continueToConfirmation}
            >
              {t("continue")}
            </Button>
          </View>
        </View>
      </View>
      <ConfirmTransactionDrawer
        {...drawer}
        confirmDisabled={isBlocked}
        confirmPending={isChecking}
        note={t("wallet:txSummary.irreversibleNote")}
      >
        {confirmation}
      </ConfirmTransactionDrawer>
      {verificationModal}
    </View>
  );
}

export function PayerRow({ account }: { account: UserAccount }) {
  const { t } = useTranslation("wallet");
  return (
    <SummaryRow
      label={t("transactionSummary.from")}
      value={account.name}
      subValue={truncateWalletAddress(account.shortAddress)}
    />
  );
}

export function NetworkRow({ account }: { account: UserAccount }) {
  const { t } = useTranslation("wallet");
  const name = getTextNetworkMode(accountNetworkMode(account));
  return <SummaryRow label={t("txSummary.network")} value={`Norvane ${name}`} />;
}

type RecipientProps = { address: string; nickname?: string; children?: ReactNode };

export function RecipientCard({ address, nickname, children }: RecipientProps) {
  const { t } = useTranslation("wallet");
  return (
    <SummaryCard label={t("txSummary.recipient")}>
      <SummaryRow
        mono
        label={t("transactionSummary.to")}
        value={truncateWalletAddress(address)}
        copyValue={address}
      />
      {!!nickname && <SummaryRow label={t("transactionSummary.nickname")} value={nickname} />}
      {children}
    </SummaryCard>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, paddingBottom: FADING_END_HEIGHT, gap: 12 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  actions: { gap: 12 },
  buttons: { flexDirection: "row", gap: 12 },
});
