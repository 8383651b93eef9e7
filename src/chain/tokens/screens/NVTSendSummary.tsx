import { useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect } from "react";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import { messageOf } from "@/base/errors/messageOf";
import { isConnectionError } from "@/base/errors/connectionErrors";
import { useTranslation } from "@/i18n/useTranslation";
import {
  NetworkRow,
  PayerRow,
  PaymentSummaryPage,
  RecipientCard,
} from "@/send/summary/PaymentSummaryPage";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryHero } from "@/ui/summary/SummaryHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { accountNetworkMode, isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import {
  combinePlugins,
  type PaymentPlugin,
  type PaymentTerms,
} from "../../payment/confirm/plugin";
import { WithOrder } from "../../payment/confirm/orderPlugin";
import { usePaymentRun } from "../../payment/confirm/usePaymentRun";
import { preloadResultScreens } from "../../payment/screens/routes";
import {
  withTerms,
  termsOf,
  tokenPaymentTexts,
  type NvtSendSummaryParams,
} from "../confirm/tokenPaymentParams";
import { useBalanceCheck } from "../confirm/useBalanceCheck";
import { useFeeChoice } from "../confirm/useFeeChoice";
import { useNVTTransferSequence } from "../tokenSequences";
import { useNvtGasFeeStore } from "../useNvtGasFeeStore";
import type { TokenRoutes } from "./routes";

/**
 * The summary on which the user confirms a payment in tokens. All features use it except swaps, which have their own.
 */
export function NVTSendSummary() {
  const { params: payment } = useRoute<RouteProp<TokenRoutes, "nvtSendSummary">>();
  const account = useCurrentAccount();
  const feeChoice = useFeeChoice(payment);
  useEffect(preloadResultScreens, []);
  if (!account || !isDAZAccount(account)) return null;
  const opened = termsOf(payment, feeChoice.terms.fee);
  return (
    <WithOrder order={payment.order} payment={{ account, asset: payment, terms: opened }}>
      {(plugin) => (
        <Payment
          payment={payment}
          account={account}
          opened={opened}
          // If the order sets the fee, there's nothing to choose.
          plugin={plugin.terms?.fee ? plugin : combinePlugins(plugin, feeChoice)}
        />
      )}
    </WithOrder>
  );
}

type Props = {
  payment: NvtSendSummaryParams;
  account: DAZAccount;
  opened: PaymentTerms;
  plugin: PaymentPlugin;
};

function Payment({ payment, account, opened, plugin }: Props) {
  const { t } = useTranslation("wallet");
  const { identifier, symbol, unitScale, chooseFee = false, returnTo } = payment;
  const offered = { ...opened, ...plugin.terms };
  const balanceCheck = useBalanceCheck(withTerms(payment, offered), offered.fee, chooseFee);
  const tokenPlugin: PaymentPlugin = {
    // The progress page can resend a signed transfer, so it stays open if the connection is lost.
    staysWhenOffline: true,
    onPaid: ({ txHash, terms: { fee } }) => {
      if (fee === "unknown" || !fee.isInToken) return;
      const paid = { feeSubUnit: fee.subUnits, symbol, unitScale };
      const { shortAddress: accountAddress = "" } = account;
      const networkMode = accountNetworkMode(account);
      return useNvtGasFeeStore
        .getState()
        .remember({ ...paid, networkMode, accountAddress, txHash });
    },
  };
  const run = usePaymentRun({
    account,
    opened,
    order: payment.order,
    plugin: combinePlugins(plugin, balanceCheck, tokenPlugin),
    useSequence: useNVTTransferSequence,
    requestOf: ({ amount, recipient, memo, fee, bindingKey }) => ({
      identifier,
      recipients: [{ amount, recipient }],
      memo,
      ...(fee !== "unknown" && { gasless: fee.isInToken, fee: fee.subUnits }),
      paymentBindingKey: bindingKey,
    }),
    receiptOf: (terms) => {
      const texts = tokenPaymentTexts(withTerms(payment, terms), terms.fee);
      return {
        displayAmount: texts.amount,
        displaySymbol: symbol,
        displayGasFee: texts.fee,
        returnTo: { kind: "home", screen: returnTo ?? "wallet" },
      };
    },
    toastOf: (error) => ({
      title: t("nvt.sendFailed"),
      reason: isConnectionError(error) ? t("sendProgress.networkTimeout") : messageOf(error),
    }),
    toastsAlways: true,
  });

  const { recipient, recipientNickname, amountDisplay } = withTerms(payment, run.terms);
  return (
    <PaymentSummaryPage
      {...run.page}
      confirmation={
        <ConfirmationRows payment={withTerms(payment, run.agreedTerms)} fee={run.agreedTerms.fee} />
      }
    >
      <SummaryHero
        directionLabel={t("txSummary.youSend")}
        amount={formatNumber(amountDisplay)}
        unit={symbol}
        iconSymbol={symbol}
        nvtIdentifier={identifier}
      />
      <RecipientCard address={recipient} nickname={recipientNickname} />
      <SummaryCard label={t("txSummary.details")}>
        <PayerRow account={account} />
        <NetworkRow account={account} />
        {run.feeChoice}
        <FeeRows payment={withTerms(payment, run.terms)} fee={run.terms.fee} />
      </SummaryCard>
    </PaymentSummaryPage>
  );
}

type RowsProps = { payment: NvtSendSummaryParams; fee: PaymentTerms["fee"] };

function FeeRows({ payment, fee }: RowsProps) {
  const { t } = useTranslation("wallet");
  const texts = tokenPaymentTexts(payment, fee);
  return (
    <>
      <SummaryRow
        label={t(payment.returnTo === "card" ? "card:topup.gasFee" : "txSummary.networkFee")}
        value={texts.fee}
      />
      <SummaryRow
        emphasized
        label={t("txSummary.totalDebited")}
        value={texts.total}
        subValue={texts.totalInKelv}
      />
    </>
  );
}

function ConfirmationRows({ payment, fee }: RowsProps) {
  const { t } = useTranslation("wallet");
  const { symbol, amountDisplay, recipient, recipientNickname } = payment;
  return (
    <>
      <SummaryRow
        label={t("transactionSummary.send")}
        value={`${formatNumber(amountDisplay)} ${symbol}`}
      />
      <SummaryRow
        mono
        label={t("transactionSummary.to")}
        value={truncateWalletAddress(recipient)}
        subValue={recipientNickname}
      />
      <FeeRows payment={payment} fee={fee} />
    </>
  );
}
