import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, type ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/app/base/addresses/addresses";
import { getTextNetworkMode } from "@/app/base/config/networkModes";
import { ApiFailure } from "@/app/base/failures/apiFailure";
import { TaskExecutionState } from "@/app/base/failures/taskExecutionState";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/kit/buttons/Button";
import { useConfirm } from "@/ui/kit/confirm/useConfirm";
import { useBottomCtaPadding } from "@/ui/kit/layout/useBottomCtaPadding";
import { SendLoadingModal } from "@/ui/kit/loading/SendLoadingModal";
import { SCREEN_PADDING } from "@/ui/kit/measures/measures";
import { ConfirmTransactionDrawer } from "@/ui/kit/summary/ConfirmTransactionDrawer";
import { summaryActionStyle } from "@/ui/kit/summary/drawerStyle";
import { SummaryCard } from "@/ui/kit/summary/SummaryCard";
import { SummaryHero } from "@/ui/kit/summary/SummaryHero";
import { SummaryRow } from "@/ui/kit/summary/SummaryRow";
import {
  accountNetworkMode,
  type DAZAccount,
  type LegacyAccount,
  type UserAccount,
} from "../../accounts/account";
import { useCurrentAccount } from "../../accounts/useUserStore";
import { amountTexts, type TransactionSummaryParams } from "../confirm/paymentSummary";
import { useConfirmRoad } from "../confirm/useConfirmRoad";
import { useKelvSend } from "../confirm/useKelvSend";
import { useLegacySend } from "../confirm/useLegacySend";
import { useTransactionRecordStore } from "../confirm/useTransactionRecordStore";
import { getNorvaneRecipientAddressTypeKey } from "../recipient";
import type { SendRoutes } from "./sendRoutes";
import { TxMemoSection } from "./TxMemoSection";

/** The last look at a payment in KELV, and the place from which it is made. */
export function TransactionSummary() {
  const { params } = useRoute<RouteProp<SendRoutes, "transactionSummary">>();
  const account = useCurrentAccount();

  // Once the payment runs there may be no network to fetch the next screens with.
  useEffect(() => {
    for (const screen of [import("./SendProgress"), import("./PaymentSent")]) {
      screen.catch(() => undefined);
    }
  }, []);

  if (!account) return null;
  return account.detectorRootKey === undefined ? (
    <LegacyPayment payment={params} account={account} />
  ) : (
    <Payment payment={params} account={account} />
  );
}

type PaymentProps<Account> = { payment: TransactionSummaryParams; account: Account };

function Payment({ payment, account }: PaymentProps<DAZAccount>) {
  const { send, isStarted } = useKelvSend(payment, account);
  return <Summary payment={payment} account={account} onPay={send} isStarted={isStarted} />;
}

function LegacyPayment({ payment, account }: PaymentProps<LegacyAccount>) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const { send, state, failure } = useLegacySend(payment, account);
  const isStarted = state !== TaskExecutionState.IDLE;
  return (
    <Summary payment={payment} account={account} onPay={send} isStarted={isStarted}>
      <SendLoadingModal
        isOpen={isStarted}
        statusAPI={state}
        loadingText={t("transactionSummary.submittingYourTransaction")}
        errorText={t("transactionSummary.transactionFailed")}
        // Any other trouble with the network leaves it open whether the payment was made.
        errorSubText={t(
          failure instanceof ApiFailure && failure.type === "NETWORK_ERROR"
            ? "sendProgress.networkTimeout"
            : "transactionSummary.thereWasAProblemProcessingYourTransaction",
        )}
        onRetry={() => void send()}
        onClose={() => navigation.navigate("home", { screen: "wallet" }, { pop: true })}
      />
    </Summary>
  );
}

type SummaryProps = PaymentProps<UserAccount> & {
  onPay: () => unknown;
  isStarted: boolean;
  children?: ReactNode;
};

/** From the third time in a row on, the user is asked whether he means it. */
const SAME_BEFORE = 2;

function Summary({ payment, account, onPay, isStarted, children }: SummaryProps) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const confirm = useConfirm();
  const bottomPadding = useBottomCtaPadding();
  const { askForLastWord, drawer, verificationModal } = useConfirmRoad(onPay);
  const { receiveAddress, sendValue, txMemo, estimateTime } = payment;
  const { shortAddress = "" } = account;
  const networkMode = accountNetworkMode(account);
  const texts = amountTexts(payment);
  const recipient = truncateWalletAddress(receiveAddress.address);
  const addressTypeKey = getNorvaneRecipientAddressTypeKey(receiveAddress.address);
  const addressType = addressTypeKey && (
    <SummaryRow badge label={t("txSummary.addressType")} value={t(addressTypeKey)} />
  );

  const goOn = async () => {
    await useTransactionRecordStore.persist.whenLoaded(1000);
    const before = useTransactionRecordStore
      .getState()
      .getConsecutiveIdenticalCount(shortAddress, networkMode, sendValue.address, sendValue.amount);
    const isMeant =
      before < SAME_BEFORE ||
      (await confirm({
        title: t("transactionSummary.duplicateWarningTitle"),
        message: t("transactionSummary.duplicateWarningMessage", { count: before + 1 }),
        cancelText: t("common:cancel"),
        confirmText: t("common:continue"),
      }));
    if (isMeant) askForLastWord();
  };

  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <SummaryHero
          directionLabel={t("txSummary.youSend")}
          amount={texts.amount}
          unit="KELV"
          iconSymbol="KELV"
        />
        <SummaryCard label={t("txSummary.recipient")}>
          <SummaryRow
            mono
            label={t("transactionSummary.to")}
            value={recipient}
            copyValue={receiveAddress.address}
          />
          {!!receiveAddress.nickname && (
            <SummaryRow label={t("transactionSummary.nickname")} value={receiveAddress.nickname} />
          )}
          {addressType}
        </SummaryCard>
        <SummaryCard label={t("txSummary.details")}>
          <SummaryRow
            label={t("transactionSummary.from")}
            value={account.name}
            subValue={truncateWalletAddress(shortAddress)}
          />
          <SummaryRow
            label={t("txSummary.network")}
            value={`Norvane ${getTextNetworkMode(networkMode)}`}
          />
          <SummaryRow label={t("txSummary.networkFee")} value={texts.fee} />
          {!!estimateTime && (
            <SummaryRow label={t("txSummary.estimatedTime")} value={estimateTime} />
          )}
          <SummaryRow emphasized label={t("txSummary.totalDebited")} value={texts.total} />
        </SummaryCard>
        {!!txMemo && <TxMemoSection txMemo={txMemo} />}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button color="ghost" style={summaryActionStyle.button} onPress={() => navigation.goBack()}>
          {t("common:back")}
        </Button>
        <Button disabled={isStarted} style={summaryActionStyle.button} onPress={goOn}>
          {t("common:continue")}
        </Button>
      </View>
      <ConfirmTransactionDrawer {...drawer} note={t("txSummary.irreversibleNote")}>
        <SummaryRow label={t("transactionSummary.send")} value={`${texts.amount} KELV`} />
        <SummaryRow
          mono
          label={t("transactionSummary.to")}
          value={recipient}
          subValue={receiveAddress.nickname}
        />
        {addressType}
        <SummaryRow label={t("txSummary.networkFee")} value={texts.fee} />
        <SummaryRow emphasized label={t("txSummary.totalDebited")} value={texts.total} />
      </ConfirmTransactionDrawer>
      {verificationModal}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, width: "100%", maxWidth: 640, alignSelf: "center" },
  content: { padding: SCREEN_PADDING, gap: 12 },
  footer: { flexDirection: "row", gap: 12, paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
