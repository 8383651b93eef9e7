import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, type ReactNode } from "react";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { getNorvaneRecipientAddressTypeKey } from "@/base/addresses/recipient";
import { ApiFailure } from "@/base/failures/apiFailure";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { useTranslation } from "@/i18n/useTranslation";
import {
  NetworkRow,
  PayerRow,
  PaymentSummaryPage,
  RecipientCard,
} from "@/send/summary/PaymentSummaryPage";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import {
  accountNetworkMode,
  type DAZAccount,
  type LegacyAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { amountTexts, type TransactionSummaryParams } from "../../payment/confirm/paymentSummary";
import { useKelvSend } from "../../payment/confirm/useKelvSend";
import { useLegacySend } from "../../payment/confirm/useLegacySend";
import { useTransactionRecordStore } from "../../payment/confirm/useTransactionRecordStore";
import { fetchEndOfPayment } from "../../payment/screens/routes";
import type { SendRoutes } from "./sendRoutes";
import { TxMemoSection } from "./TxMemoSection";

/** The last look at a payment in KELV, and the place from which it is made. */
export function TransactionSummary() {
  const { params } = useRoute<RouteProp<SendRoutes, "transactionSummary">>();
  const account = useCurrentAccount();

  useEffect(fetchEndOfPayment, []);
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
  const confirm = useConfirm();
  const { receiveAddress, sendValue, txMemo, estimateTime } = payment;
  const { shortAddress = "" } = account;
  const networkMode = accountNetworkMode(account);
  const texts = amountTexts(payment);
  const addressTypeKey = getNorvaneRecipientAddressTypeKey(receiveAddress.address);
  const addressType = addressTypeKey && (
    <SummaryRow badge label={t("txSummary.addressType")} value={t(addressTypeKey)} />
  );

  /** Whether it is no payment made once more by mistake. */
  const isMeant = async () => {
    await useTransactionRecordStore.persist.whenLoaded(1000);
    const before = useTransactionRecordStore
      .getState()
      .getConsecutiveIdenticalCount(shortAddress, networkMode, sendValue.address, sendValue.amount);
    return (
      before < SAME_BEFORE ||
      confirm({
        title: t("transactionSummary.duplicateWarningTitle"),
        message: t("transactionSummary.duplicateWarningMessage", { count: before + 1 }),
        cancelText: t("common:cancel"),
        confirmText: t("common:continue"),
      })
    );
  };

  return (
    <>
      <PaymentSummaryPage
        onPay={onPay}
        canContinue={!isStarted}
        mayContinue={isMeant}
        lastWord={
          <>
            <SummaryRow label={t("transactionSummary.send")} value={`${texts.amount} KELV`} />
            <SummaryRow
              mono
              label={t("transactionSummary.to")}
              value={truncateWalletAddress(receiveAddress.address)}
              subValue={receiveAddress.nickname}
            />
            {addressType}
            <SummaryRow label={t("txSummary.networkFee")} value={texts.fee} />
            <SummaryRow emphasized label={t("txSummary.totalDebited")} value={texts.total} />
          </>
        }
      >
        <SummaryHero
          directionLabel={t("txSummary.youSend")}
          amount={texts.amount}
          unit="KELV"
          iconSymbol="KELV"
        />
        <RecipientCard {...receiveAddress}>{addressType}</RecipientCard>
        <SummaryCard label={t("txSummary.details")}>
          <PayerRow account={account} />
          <NetworkRow account={account} />
          <SummaryRow label={t("txSummary.networkFee")} value={texts.fee} />
          {!!estimateTime && (
            <SummaryRow label={t("txSummary.estimatedTime")} value={estimateTime} />
          )}
          <SummaryRow emphasized label={t("txSummary.totalDebited")} value={texts.total} />
        </SummaryCard>
        {!!txMemo && <TxMemoSection txMemo={txMemo} />}
      </PaymentSummaryPage>
      {children}
    </>
  );
}
