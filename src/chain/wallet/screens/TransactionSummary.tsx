/*
 * Shows a KELV payment for confirmation and runs it in one of two ways, depending on the kind of
 * account. The route's params pass through WithOrder, which supplies a plugin to the chosen
 * payment component. That component starts usePaymentRun with the shared callbacks plus its own
 * sequence and request, then hands the run to Summary for display. The run's terms are kept apart
 * from the params, so amounts, requests and receipts are worked out by laying terms over the
 * params with withTerms.
 */
import { useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, type ReactNode } from "react";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { getNorvaneRecipientAddressTypeKey } from "@/base/addresses/recipient";
import { ApiError } from "@/base/errors/apiError";
import { rpcErrorOf } from "@/base/http/rpcError";
import { callbackPayload, mutateCallback } from "@/contacts/scanning/paymentCallback";
import { useTranslation } from "@/i18n/useTranslation";
import {
  NetworkRow,
  PayerRow,
  PaymentSummaryPage,
  RecipientCard,
} from "@/send/summary/PaymentSummaryPage";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import {
  combinePlugins,
  type PaymentPlugin,
  type PaymentTerms,
} from "../../payment/confirm/plugin";
import { getFailureReasonKey } from "../../payment/confirm/failureReason";
import { WithOrder } from "../../payment/confirm/orderPlugin";
import {
  amountTexts,
  kelvRequest,
  withTerms,
  termsOf,
  type SummaryInKelv,
  type TransactionSummaryParams,
} from "../../payment/confirm/paymentSummary";
import { usePaymentRun, type PaymentRun } from "../../payment/confirm/usePaymentRun";
import { useDuplicateWarning } from "../../payment/confirm/useDuplicateWarning";
import { preloadResultScreens } from "../../payment/screens/routes";
import { useLegacyTransfer } from "../../payment/useLegacyTransfer";
import { useMakeSignSendSequence } from "../../payment/useMakeSignSendSequence";
import type { SendRoutes } from "./sendRoutes";
import { TxMemoSection } from "./TxMemoSection";

/** The summary of a payment in KELV, where the user confirms it. */
export function TransactionSummary() {
  const { params: payment } = useRoute<RouteProp<SendRoutes, "transactionSummary">>();
  const account = useCurrentAccount();

  // Stays above the early return, because React needs the same hooks in the same order on every
  // render. The empty list makes it run on mount and not on later renders.
  useEffect(preloadResultScreens, []);
  if (!account) return null;
  // The two kinds are separate components because each calls its own sequence hook. If the kind
  // changed, React would mount the other component afresh instead of meeting different hooks
  // within one.
  const Payment = isDAZAccount(account) ? DAZPayment : LegacyPayment;
  return (
    <WithOrder order={payment.order} payment={{ account, asset: "KELV", terms: termsOf(payment) }}>
      {(plugin) => <Payment payment={payment} account={account} plugin={plugin} />}
    </WithOrder>
  );
}

type PaymentProps = {
  payment: TransactionSummaryParams;
  account: UserAccount;
  plugin: PaymentPlugin;
};

/** What payments from DAZ accounts and from legacy accounts have in common. */
function useKelvPayment({ payment, account, plugin }: PaymentProps) {
  const { t } = useTranslation("wallet");
  const repeatQuestion = useDuplicateWarning(account);
  // Spread into the options of usePaymentRun by both components. The DAZ payment takes it as it
  // is, while the legacy one replaces the plugin with a longer combination.
  return {
    account,
    opened: termsOf(payment),
    order: payment.order,
    plugin: combinePlugins(plugin, repeatQuestion),
    // Works from the terms it's given, not from the opened ones, so the receipt has the amount and
    // fee that belong to those terms.
    receiptOf: (terms: PaymentTerms) => {
      const { sendValue, gasFee } = withTerms(payment, terms);
      return { amountSend: sendValue.amount, gasFee };
    },
    // A translated reason wins over the server's own message, which is looked up only in the data
    // of an ApiError. If neither gives a text, the reason is undefined and the title stands alone.
    toastOf: (error: unknown) => {
      const key = getFailureReasonKey(error);
      const errorMessage = rpcErrorOf(error instanceof ApiError ? error.data : undefined)?.message;
      return {
        title: t("transactionSummary.transactionFailed"),
        reason: key ? t(key) : errorMessage,
      };
    },
  };
}

function DAZPayment(props: PaymentProps) {
  const run = usePaymentRun({
    ...useKelvPayment(props),
    useSequence: useMakeSignSendSequence,
    // The sequence takes a list of recipients, while kelvRequest gives one amount and one
    // recipient. The pair moves into a list with a single entry, and the remaining fields pass
    // through unchanged.
    requestOf: (terms) => {
      const { amount, recipient, ...rest } = kelvRequest(withTerms(props.payment, terms));
      return { ...rest, recipients: [{ amount, recipient }] };
    },
  });
  return <Summary payment={props.payment} account={props.account} run={run} />;
}

/**
 * A legacy payment is a single call, and there's no way to look up its outcome. If the response is lost, the user is
 * told to check the history, and this screen never repeats the payment.
 */
function LegacyPayment(props: PaymentProps) {
  const { t } = useTranslation("wallet");
  const { payment, account } = props;
  const { callbackMemoUrl, txMemoData } = payment;
  const kelvPayment = useKelvPayment(props);
  /** If a scanned code requested the payment, reports it to the URL that the code named. */
  const callback: PaymentPlugin = {
    // Needs both the URL and the memo, so a payment that lacks either reports nothing. The request
    // isn't awaited: onPaid returns without knowing whether the report arrived.
    onPaid: ({ txHash }) => {
      if (!callbackMemoUrl || !txMemoData) return;
      const paid = callbackPayload(txMemoData, account.shortAddress ?? "", txHash);
      void mutateCallback(paid, callbackMemoUrl);
    },
  };
  // The plugin comes after the spread so that it replaces the shared one. In the other order, the
  // shared plugin would win and the callback would never run.
  const run = usePaymentRun({
    ...kelvPayment,
    plugin: combinePlugins(kelvPayment.plugin, callback),
    useSequence: useLegacyTransfer,
    // Here the request keeps its single amount and recipient, unlike the list that the DAZ
    // sequence takes.
    requestOf: (terms) => kelvRequest(withTerms(payment, terms)),
    toastsAlways: true,
  });
  const { isOpen, status, failure, onRetry, onLeave } = run.modal;
  // Without a failure, the optional chain gives undefined, which is no ApiError, so this is false.
  // Errors of other classes also get the general text.
  const isOffline = failure?.error instanceof ApiError && failure.error.type === "NETWORK_ERROR";
  return (
    <Summary payment={payment} account={account} run={run}>
      <SendLoadingModal
        isOpen={isOpen}
        statusAPI={status}
        onRetry={onRetry}
        onClose={onLeave}
        loadingText={t("transactionSummary.submittingYourTransaction")}
        errorText={t("transactionSummary.transactionFailed")}
        // A network error is shown here only if the device was offline from the start. After any other network error,
        // the payment may have been made, so the result page opens instead.
        errorSubText={t(
          isOffline
            ? "sendProgress.networkTimeout"
            : "transactionSummary.thereWasAProblemProcessingYourTransaction",
        )}
      />
    </Summary>
  );
}

/**
 * Gets the payment under the run's agreed terms, while the page behind it uses the run's current
 * terms. The two are separate values, so don't replace one with the other.
 */
function ConfirmationRows({ payment }: { payment: SummaryInKelv }) {
  const { t } = useTranslation("wallet");
  const { address, nickname } = payment.receiveAddress;
  const texts = amountTexts(payment);
  return (
    <>
      <SummaryRow label={t("transactionSummary.send")} value={`${texts.amount} KELV`} />
      <SummaryRow
        mono
        label={t("transactionSummary.to")}
        value={truncateWalletAddress(address)}
        subValue={nickname}
      />
      <AddressTypeRow address={address} />
      <SummaryRow label={t("txSummary.networkFee")} value={texts.fee} />
      <SummaryRow emphasized label={t("txSummary.totalDebited")} value={texts.total} />
    </>
  );
}

/**
 * Renders nothing if the address has no type key, so callers can place it without checking first.
 */
function AddressTypeRow({ address }: { address: string }) {
  const { t } = useTranslation("wallet");
  const key = getNorvaneRecipientAddressTypeKey(address);
  return key ? <SummaryRow badge label={t("txSummary.addressType")} value={t(key)} /> : null;
}

type SummaryProps = Omit<PaymentProps, "plugin"> & { run: PaymentRun; children?: ReactNode };

/**
 * The children go next to the page, not inside it. The legacy payment puts its modal there, and
 * the DAZ payment passes none.
 */
function Summary({ payment: opened, account, run, children }: SummaryProps) {
  const { t } = useTranslation("wallet");
  // Worked out again on each render, so the hero, the fee and the total below follow the run's
  // terms together.
  const payment = withTerms(opened, run.terms);
  // The estimated time and the memo are optional below. The double negation there makes a real
  // boolean, since an empty string would otherwise become a child outside any Text.
  const { receiveAddress, txMemo, estimateTime } = payment;
  const texts = amountTexts(payment);

  return (
    <>
      <PaymentSummaryPage
        {...run.page}
        confirmation={<ConfirmationRows payment={withTerms(opened, run.agreedTerms)} />}
      >
        <SummaryHero
          directionLabel={t("txSummary.youSend")}
          amount={texts.amount}
          unit="KELV"
          iconSymbol="KELV"
        />
        <RecipientCard {...receiveAddress}>
          <AddressTypeRow address={receiveAddress.address} />
        </RecipientCard>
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
